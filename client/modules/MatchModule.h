#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "protocol/messages/match/Matches.schema.h"

namespace Kavra::Client::Modules {

// Requests around a battle: games that the player plays alone, rooms, and the phrases and pictures that
// players send each other during a race.
class MatchModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    template <class T>
    using Ref = Varnis::Ref<T>;
    using Task = Varnis::Task<Int32>;

    explicit MatchModule(KavraClient& client);

    // ---- Games alone

    // The time of the last game that the server has timed, in milliseconds; 0 when there is no valid time.
    std::int64_t CostTime = 0;
    // What the last game was worth: 0 for the player's own record, 1 for the best of all, kNoTitle for
    // neither. It is kNoTitle, too, until the server has answered the finish.
    static constexpr Int32 kNoTitle = 2;
    Int32 TitleIndex = kNoTitle;

    // Call it at the start, with a `time` of 0, and at the finish. Returns 200 for a success, otherwise 500.
    Task C2S_ClientSingleGameRequest(bool isStart, Int32 mapId, std::int64_t time);

    // ---- Rooms. The first two return 200 for a success and otherwise 500, the others the code of the
    // answer.

    Task C2S_CreateDetsiRoomSuccess(Varnis::Text roomId);
    Task C2S_ClientSingleMatchRequest(bool isSingleBinghu);
    Task C2S_ClientLeaveRoomRequest();
    Task C2S_ClientCancelMatchRequest();

    // ---- Calls during a race. OnRoomChat tells of a new one.

    Int32 RaceChatType = 0;
    Int32 RaceChatIndex = 0;
    // The number of the runner who has sent the call.
    Varnis::Text RaceChatRoleId;

    // `index` is a row of the sheet RaceChat, and `type` the type in it. Returns the code of the answer.
    Task C2S_CLRaceChatReq(Int32 type, Int32 index);

    // ---- Requests, which are filled and sent anew each time, and the last answers

    Ref<Data::Proto::Match_ClientCreateQRoomScRequest> last_ClientCreateQRoomScRequest =
        Varnis::MakeRef<Data::Proto::Match_ClientCreateQRoomScRequest>();
    Ref<Data::Proto::Match_ClientCreateQRoomScResponse> last_ClientCreateQRoomScResponse =
        Varnis::MakeRef<Data::Proto::Match_ClientCreateQRoomScResponse>();
    Ref<Data::Proto::Match_ClientSingleMatchRequest> last_ClientSingleMatchRequest =
        Varnis::MakeRef<Data::Proto::Match_ClientSingleMatchRequest>();
    Ref<Data::Proto::Match_ClientSingleMatchResponse> last_ClientSingleMatchResponsee =
        Varnis::MakeRef<Data::Proto::Match_ClientSingleMatchResponse>();
    Ref<Data::Proto::Match_ClientSingleGameRequest> last_ClientSingleGameRequest =
        Varnis::MakeRef<Data::Proto::Match_ClientSingleGameRequest>();
    Ref<Data::Proto::Match_ClientLeaveRoomRequest> last_ClientLeaveRoomRequest =
        Varnis::MakeRef<Data::Proto::Match_ClientLeaveRoomRequest>();
    Ref<Data::Proto::Match_ClientCancelMatchRequest> last_ClientCancelMatchRequest =
        Varnis::MakeRef<Data::Proto::Match_ClientCancelMatchRequest>();
    Ref<Data::Proto::Match_CLRaceChatReq> last_CLRaceChatReq =
        Varnis::MakeRef<Data::Proto::Match_CLRaceChatReq>();

protected:
    void Disposing() override {
        Drop(last_ClientCreateQRoomScRequest, last_ClientCreateQRoomScResponse, last_ClientSingleMatchRequest,
             last_ClientSingleMatchResponsee, last_ClientSingleGameRequest, last_ClientLeaveRoomRequest,
             last_ClientCancelMatchRequest, last_CLRaceChatReq);
    }
};

}  // namespace Kavra::Client::Modules
