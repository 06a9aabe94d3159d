#include "client/modules/MatchModule.h"

#include <utility>

#include "client/modules/EventConstants.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;

namespace Kavra::Client::Modules {

MatchModule::MatchModule(KavraClient& client) : ServiceModule(client) {
    // These pushes are ignored: the room in the GameDataModule tells all of it.
    GameSession.Listen<Match_LCMatchSuccess>([](const Ref<Match_LCMatchSuccess>&) {});
    GameSession.Listen<Match_LCCreateDetsimRoom>([](const Ref<Match_LCCreateDetsimRoom>&) {});
    GameSession.Listen<Match_LCRoomMemberCount>([](const Ref<Match_LCRoomMemberCount>&) {});

    GameSession.Listen<Match_LCLeaveRoom>(
        [this](const Ref<Match_LCLeaveRoom>&) { Client.Fire(EventConstants::OnLeaveMatch); });
    GameSession.Listen<Match_LCRaceChatNotify>([this](const Ref<Match_LCRaceChatNotify>& push) {
        RaceChatType = push->Type;
        RaceChatIndex = push->ChatIndex;
        RaceChatRoleId = push->RoleId;
        Client.Fire(EventConstants::OnRoomChat);
    });
    GameSession.Listen<Match_LCMatchFailNotify>(
        [this](const Ref<Match_LCMatchFailNotify>&) { Client.Fire(EventConstants::OnMatchFail); });
}

MatchModule::Task MatchModule::C2S_ClientSingleGameRequest(bool isStart, Int32 mapId, std::int64_t time) {
    last_ClientSingleGameRequest->IsStart = isStart;
    last_ClientSingleGameRequest->MapId = mapId;
    last_ClientSingleGameRequest->Time = time;
    // The finish may get no answer, and the title of the game before must not stay.
    if (isStart) TitleIndex = kNoTitle;
    const auto reply = co_await Ask<Match_ClientSingleGameResponse>(last_ClientSingleGameRequest);
    if (reply.IsSuccess()) {
        CostTime = reply->CostTime;
        if (!isStart) TitleIndex = reply->TitleIndex;
    }
    co_return reply.FixedCode();
}

MatchModule::Task MatchModule::C2S_CreateDetsiRoomSuccess(Text roomId) {
    last_ClientCreateQRoomScRequest->RoomId = std::move(roomId);
    co_return (co_await Ask(last_ClientCreateQRoomScRequest, last_ClientCreateQRoomScResponse)).FixedCode();
}

MatchModule::Task MatchModule::C2S_ClientSingleMatchRequest(bool isSingleBinghu) {
    last_ClientSingleMatchRequest->isSingleBinghu = isSingleBinghu;
    co_return (co_await Ask(last_ClientSingleMatchRequest, last_ClientSingleMatchResponsee)).FixedCode();
}

MatchModule::Task MatchModule::C2S_ClientLeaveRoomRequest() {
    co_return (co_await Ask<Match_ClientLeaveRoomResponse>(last_ClientLeaveRoomRequest)).Code();
}

MatchModule::Task MatchModule::C2S_ClientCancelMatchRequest() {
    co_return (co_await Ask<Match_ClientCancelMatchResponse>(last_ClientCancelMatchRequest)).Code();
}

MatchModule::Task MatchModule::C2S_CLRaceChatReq(Int32 type, Int32 index) {
    last_CLRaceChatReq->Type = type;
    last_CLRaceChatReq->ChatIndex = index;
    co_return (co_await Ask<Match_CLRaceChatRsp>(last_CLRaceChatReq)).Code();
}

}  // namespace Kavra::Client::Modules
