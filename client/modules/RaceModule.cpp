#include "client/modules/RaceModule.h"

#include <utility>

#include "client/modules/EventConstants.h"
#include "client/modules/GameDataModule.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;

namespace Kavra::Client::Modules {

RaceModule::RaceModule(KavraClient& client) : ServiceModule(client) {
    GameSession.Listen<LCRaceInfoUpdate>([this](const Ref<LCRaceInfoUpdate>& push) {
        RaceInfo = push->RaceInfo;
        Client.Fire(EventConstants::OnRaceInfoUpdate);
    });
}

Task<bool> RaceModule::Init() {
    constexpr Int32 shown = 10;
    if (RaceInfo == nullptr) co_await GetLastRace(shown);
    co_return true;
}

Task<std::int32_t> RaceModule::GetSegment() {
    const auto client = Client.shared_from_this();
    co_await Init();
    co_return RaceInfo->segmentScore;
}

Text RaceModule::GetModeStr(const SeasonRaceItem& item) {
    const bool isAlone = item.PlayerNumMode == PlayerNumMode::SINGLE;
    switch (item.GameMode) {
        case GameMode::REST:
            return isAlone ? "单人休闲" : "组队休闲";
        case GameMode::RANK:
            return isAlone ? "单人排位" : "组队排位";
        default:
            return "其它";
    }
}

Task<std::int32_t> RaceModule::GetLastRace(Int32 count) {
    last_CLGetLastRaceReq->count = count;
    const auto reply = co_await Ask<CLGetLastRaceRsp>(last_CLGetLastRaceReq);
    RaceList = reply->RaceList;
    RaceInfo = reply->RaceInfo;
    co_return reply.Code();
}

Task<std::int32_t> RaceModule::GameAccounts(Ref<SeasonRaceItem> item, GamePlayMode mode, Int32 speedDown,
                                            Int32 speedReborn, Int32 rank, Int32 interfereCount,
                                            Int32 opposeRate, Int32 swoopCount, Int32 score, bool isNewRace) {
    GameDataModule& game = *Client.GameDataModule;
    item->seasonRaceId = SeasonRaceId;
    item->GameMode = game.GameMode;
    item->PlayerNumMode = game.PlayerNumMode;
    game.CurrentRoundData.SeasonRaceItem = item;

    CLSubmitGameEndDataReq& request = *last_CLSubmitGameEndDataReq;
    request.GamePlayMode = static_cast<Int32>(mode);
    request.speedDown = speedDown;
    request.speedReborn = speedReborn;
    request.eliminateRank = rank;
    request.interfereCount = interfereCount;
    request.opposeRate = opposeRate;
    request.swoopCount = swoopCount;
    request.teamRaceScore = score;
    request.forwardDistance = item->mileage;
    request.IsNewRace = isNewRace;
    request.raceItem = std::move(item);
    co_return (co_await Ask<CLSubmitGameEndDataRsp>(last_CLSubmitGameEndDataReq)).Code();
}

Task<std::int32_t> RaceModule::C2S_ClientUpdateTimingSelectedMapRequest(Int32 id) {
    last_ClientUpdateTimingSelectedMapIdRequest->id = id;
    const auto reply =
        co_await Ask<ClientUpdateTimingSelectedMapIdResponse>(last_ClientUpdateTimingSelectedMapIdRequest);
    if (reply.IsSuccess() && RaceInfo) RaceInfo->TimeTrial->selectedMapId = id;
    co_return reply.Code();
}

Task<std::int32_t> RaceModule::C2S_GrantGameReward(Int32 rewardId) {
    last_CLGrantGameRewardReq->RewardId = rewardId;
    co_return (co_await Ask<CLGrantGameRewardRsp>(last_CLGrantGameRewardReq)).Code();
}

Task<std::int32_t> RaceModule::GameEliminateTeamWinReq() {
    co_return (co_await Ask<CLGameEliminateTeamWinRsp>(last_CLGameEliminateTeamWinReq)).Code();
}

Task<bool> RaceModule::GetSegmentRewardFlag(Text flag) {
    last_CLGetSegmentRewardFlagReq->flag = std::move(flag);
    co_return (co_await Ask<CLGetSegmentRewardFlagRsp>(last_CLGetSegmentRewardFlagReq))->IsReceive;
}

Task<std::int32_t> RaceModule::ReceiveSegmentReward(Int32 id) {
    last_CLReceiveSegmentRewardReq->Id = id;
    co_return (co_await Ask<CLReceiveSegmentRewardRsp>(last_CLReceiveSegmentRewardReq)).IsSuccess() ? 1 : 0;
}

Task<Ref<Array<Ref<QuenRaceInfo>>>> RaceModule::C2S_GetRaceInfoByUid(Ref<Array<Text>> roleId) {
    last_CLGetRaceInfoReq->RoleId = std::move(roleId);
    co_return (co_await Ask<CLGetRaceInfoRsp>(last_CLGetRaceInfoReq))->RaceInfo;
}

Task<std::int32_t> RaceModule::C2S_GetSeasonId() {
    const auto reply = co_await Ask<CLGetSeasonIdRsp>(last_CLGetSeasonIdReq);
    SeasonRaceId = reply->SeasonId;
    co_return SeasonRaceId;
}

void RaceModule::Disposing() {
    Drop(last_CLSubmitGameEndDataReq, last_CLGetLastRaceReq, last_CLGetSegmentRewardFlagReq,
         last_CLReceiveSegmentRewardReq, last_ClientUpdateTimingSelectedMapIdRequest,
         last_CLGrantGameRewardReq, last_CLGetRaceInfoReq, last_CLGetSeasonIdReq,
         last_CLGameEliminateTeamWinReq);
}

}  // namespace Kavra::Client::Modules
