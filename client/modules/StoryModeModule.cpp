#include "client/modules/StoryModeModule.h"

#include <utility>
#include <vector>

#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;

namespace Kavra::Client::Modules {

// ---- Answered without the server

std::int32_t StoryModeModule::GetMedalCount(Int32 levelId) const {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto level = tables.GetStoryLevel(levelId);
    if (level == nullptr || level->LevelPoints == nullptr) return 0;
    Int32 count = 0;
    for (const Int32 id : *level->LevelPoints)
        if (const auto point = tables.GetStoryLevelPoint(id)) count += point->RewardCond->Count();
    return count;
}

bool StoryModeModule::IsLevelClear(Int32 levelPointId) const {
    return IsSet(GameDataManager::GetStoryLevelIdKey(levelPointId));
}

Ref<ArrayList<std::int32_t>> StoryModeModule::GetLevelPointStar(Int32 levelPointId) const {
    auto stars = MakeRef<ArrayList<Int32>>();
    for (const Int32 condition : *GameDataManager::Instance().GetStoryLevelPoint(levelPointId)->RewardCond)
        if (IsSet(GameDataManager::GetStoryLevelRewardKey(levelPointId, condition))) stars->Add(condition);
    return stars;
}

// ---- Asked of the server

Task<> StoryModeModule::RefreshLevelData(Int32 levelId) {
    const GameDataManager& tables = GameDataManager::Instance();
    std::vector<Text> keys;
    for (const Int32 point : *tables.GetStoryLevel(levelId)->LevelPoints) {
        keys.emplace_back(GameDataManager::GetStoryLevelIdKey(point));
        for (const Int32 condition : *tables.GetStoryLevelPoint(point)->RewardCond)
            keys.emplace_back(GameDataManager::GetStoryLevelRewardKey(point, condition));
    }
    if (keys.empty()) co_return;
    const Ref<Flags> data = storyModeData;
    const Ref<Flags> flags = co_await Client.CharacterModule->GetFlag(ArrayOf(keys));
    for (const auto& [key, value] : *flags) data->Put(key, value);
}

Task<bool> StoryModeModule::IsFirstVisitPoint(Int32 id) {
    const Text key = GameDataManager::GetStoryLevelPointVisitKey(id);
    const Ref<Flags> flags = co_await Client.CharacterModule->GetFlag(ArrayOf({key}));
    co_return (*flags)[key] != 1;
}

Task<Ref<StoryModeModule::Flags>> StoryModeModule::IsGetdMetdalReward(Int32 levelId) {
    const GameDataManager& tables = GameDataManager::Instance();
    const auto level = tables.GetStoryLevel(levelId);
    if (level == nullptr) co_return nullptr;
    // The places of medals without a reward stay empty, at the end.
    const auto keys = MakeRef<Array<Text>>(level->MedalReward->Count());
    int next = 0;
    for (const Int32 id : *level->MedalReward) {
        const auto medal = tables.GetStoryMedalReward(id);
        const auto reward = medal == nullptr ? nullptr : tables.TryGetFlagRewardTemplate(medal->RewardId);
        if (reward != nullptr) (*keys)[next++] = reward->flag_reward;
    }
    co_return co_await Client.CharacterModule->GetFlag(keys);
}

Task<std::int32_t> StoryModeModule::GetClearMealCount(Int32 levelId) {
    last_CLStoryMMedalCountReq->LevelId = levelId;
    co_return (co_await Ask<CLStoryMMedalCountRsp>(last_CLStoryMMedalCountReq))->ClearCount;
}

template <class RSP>
Task<bool> StoryModeModule::IsGranted(Ref<Object> request) {
    const auto reply = co_await Ask<RSP>(std::move(request));
    co_return reply.Code() == reply.OK;
}

template <class RSP>
Task<bool> StoryModeModule::Progress(Ref<Object> request, Int32 levelId) {
    const auto reply = co_await Ask<RSP>(std::move(request));
    if (reply.Code() != reply.OK) co_return false;
    co_await RefreshLevelData(levelId);
    co_return true;
}

Task<bool> StoryModeModule::VisitPoint(Int32 pointId) {
    last_CLStoryVisitPointReq->LevelPointId = pointId;
    return IsGranted<CLStoryVisitPointRsp>(last_CLStoryVisitPointReq);
}

Task<bool> StoryModeModule::ReceiveMedalReward(Int32 levelId, Int32 medalId) {
    last_CLStoryReceiveMedalReq->LevelId = levelId;
    last_CLStoryReceiveMedalReq->MedalId = medalId;
    return IsGranted<CLStoryReceiveMedalRsp>(last_CLStoryReceiveMedalReq);
}

Task<bool> StoryModeModule::ReceiveLevelPointStar(Int32 levelPointId, Ref<Array<Int32>> rewardCondId,
                                                  Int32 levelId) {
    last_CLStoryReceivePointStarReq->LevelPointId = levelPointId;
    last_CLStoryReceivePointStarReq->RewardCondId = std::move(rewardCondId);
    return Progress<CLStoryReceivePointStarRsp>(last_CLStoryReceivePointStarReq, levelId);
}

Task<bool> StoryModeModule::ReceiveLevelPointFailReward(Int32 levelPointId, Int32 levelId) {
    last_CLStoryReceivePointFailRewardReq->LevelPointId = levelPointId;
    last_CLStoryReceivePointFailRewardReq->LevelId = levelId;
    return Progress<CLStoryReceivePointFailRewardRsp>(last_CLStoryReceivePointFailRewardReq, levelId);
}

Task<bool> StoryModeModule::ClearLevelPoint(Int32 levelPointId, Int32 levelId) {
    last_CLStoryModeClearLevelReq->LevelPointId = levelPointId;
    return Progress<CLStoryModeClearLevelRsp>(last_CLStoryModeClearLevelReq, levelId);
}

}  // namespace Kavra::Client::Modules
