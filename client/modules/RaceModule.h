#pragma once

#include <cstdint>

#include "client/modules/ServiceModule.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "protocol/messages/race/Seasons.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Kavra::Client::Modules {

// The player's results in races: the score, the last races and the best times. It also reports how a round
// went.
class RaceModule : public ServiceModule {
public:
    using Int32 = std::int32_t;
    using Text = Varnis::Text;
    template <class T>
    using Ref = Varnis::Ref<T>;
    template <class T = void>
    using Task = Varnis::Task<T>;
    using QuenRaceInfo = Data::Proto::QuenRaceInfo;
    using SeasonRaceItem = Data::Proto::SeasonRaceItem;

    // The kinds of maps.
    enum class GamePlayMode : Int32 { None, Speed, Oppose, Eliminate, integral };

    explicit RaceModule(KavraClient& client);

    std::int64_t RaceTime = 0;  // of the last game that the player played alone, in milliseconds
    // As of the last C2S_GetSeasonId. A window that shows the season asks when it opens, and again at each
    // OnRaceInfoUpdate, since the next season may have begun.
    Int32 SeasonRaceId = 1;
    GamePlayMode GameMode = GamePlayMode::None;  // of the round that is played, or was
    // Null until GetLastRace was answered.
    Ref<Varnis::ArrayList<Ref<SeasonRaceItem>>> RaceList;
    // Null until GetLastRace was answered, or until the server has pushed it.
    Ref<QuenRaceInfo> RaceInfo;

    // Asks for RaceInfo, unless it is there. Always returns true.
    Task<bool> Init();
    // The player's score. Asks for RaceInfo if it is missing. Without an answer, this and the next function
    // raise NullReferenceException.
    Task<Int32> GetSegment();
    Int32 GetTimingSelectMap() const { return RaceInfo->TimeTrial->selectedMapId; }
    // The name of a mode, such as "单人排位".
    static Text GetModeStr(const SeasonRaceItem& item);

    // These return the code of the answer.
    Task<Int32> GetLastRace(Int32 count);
    // Reports how a round went. Season and mode of `item` are filled in here, and `item` becomes that of the
    // current round.
    Task<Int32> GameAccounts(Ref<SeasonRaceItem> item, GamePlayMode mode, Int32 speedDown, Int32 speedReborn,
                             Int32 rank, Int32 interfereCount, Int32 opposeRate, Int32 swoopCount,
                             Int32 score, bool isNewRace);
    Task<Int32> C2S_ClientUpdateTimingSelectedMapRequest(Int32 id);
    Task<Int32> C2S_GrantGameReward(Int32 rewardId);
    Task<Int32> GameEliminateTeamWinReq();

    Task<bool> GetSegmentRewardFlag(Text flag);
    // Returns 1 when the server has given a reward, otherwise 0.
    Task<Int32> ReceiveSegmentReward(Int32 id);
    // The results of other players, in the order of the ids.
    Task<Ref<Varnis::Array<Ref<QuenRaceInfo>>>> C2S_GetRaceInfoByUid(Ref<Varnis::Array<Text>> roleId);
    Task<Int32> C2S_GetSeasonId();

    Ref<Data::Proto::CLSubmitGameEndDataReq> last_CLSubmitGameEndDataReq =
        Varnis::MakeRef<Data::Proto::CLSubmitGameEndDataReq>();
    Ref<Data::Proto::CLGetLastRaceReq> last_CLGetLastRaceReq =
        Varnis::MakeRef<Data::Proto::CLGetLastRaceReq>();
    Ref<Data::Proto::CLGetSegmentRewardFlagReq> last_CLGetSegmentRewardFlagReq =
        Varnis::MakeRef<Data::Proto::CLGetSegmentRewardFlagReq>();
    Ref<Data::Proto::CLReceiveSegmentRewardReq> last_CLReceiveSegmentRewardReq =
        Varnis::MakeRef<Data::Proto::CLReceiveSegmentRewardReq>();
    Ref<Data::Info::ClientUpdateTimingSelectedMapIdRequest> last_ClientUpdateTimingSelectedMapIdRequest =
        Varnis::MakeRef<Data::Info::ClientUpdateTimingSelectedMapIdRequest>();
    Ref<Data::Proto::CLGrantGameRewardReq> last_CLGrantGameRewardReq =
        Varnis::MakeRef<Data::Proto::CLGrantGameRewardReq>();
    Ref<Data::Proto::CLGetRaceInfoReq> last_CLGetRaceInfoReq =
        Varnis::MakeRef<Data::Proto::CLGetRaceInfoReq>();
    Ref<Data::Proto::CLGetSeasonIdReq> last_CLGetSeasonIdReq =
        Varnis::MakeRef<Data::Proto::CLGetSeasonIdReq>();
    Ref<Data::Proto::CLGameEliminateTeamWinReq> last_CLGameEliminateTeamWinReq =
        Varnis::MakeRef<Data::Proto::CLGameEliminateTeamWinReq>();

protected:
    void Disposing() override;
};

}  // namespace Kavra::Client::Modules
