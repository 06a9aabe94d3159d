#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/PerRole.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "protocol/messages/race/StoryMode.schema.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;
using Point = Ref<const Kavra::Data::Table::Data::T_StoryLevelPoint>;

namespace Gate::Server {

namespace {

// ---- Games. How one went is up to the player, but he has to have played it.

struct Played {
    std::int32_t MapId = 0;  // 0 once it was paid for
    DateTime At;
};
using Games = PerRole<Played>;

void TakeDown(Player& player, const SingleGameOver& news) {
    Lobby& lobby = player.Lobby();
    Played& last = lobby.Get<Games>()[player.Id()];
    if (lobby.Clock.Now() - last.At < TimeSpan::FromSeconds(Seasons::kShortestGame)) return;
    last = {news.MapId, lobby.Clock.Now()};
}

bool HasPlayed(const Player& player, const Point& point) {
    return player.Lobby().Get<Games>()[player.Id()].MapId == point->MapId;
}

// What every game brings, with what is in it besides. All at once, since each gain opens a window.
void Pay(Player& player, Goods goods) {
    player.Lobby().Get<Games>()[player.Id()].MapId = 0;
    goods.Add(Seasons::Prize(player.Lobby(), Kavra::Data::Info::GameMode::STORY, 1));
    Bags::Give(player, goods, ItemSourceEnum::None);
}

// ---- Points

bool IsClear(const Player& player, std::int32_t point) {
    return Flags::Get(player, GameDataManager::GetStoryLevelIdKey(point)) == 1;
}

// Null when there is no such point, or it is closed to him.
Point OpenPoint(const Player& player, std::int32_t id) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto point = tables.GetStoryLevelPoint(id);
    if (point == nullptr) return nullptr;
    const std::int32_t before = (*point->OpenCond)[0], level = (*point->OpenCond)[1],
                       segment = (*point->OpenCond)[2];
    const bool isOpen = (before == 0 || IsClear(player, before)) &&
                        tables.GetLevelAndExpByExp(player.Role->exp).Level >= level &&
                        Seasons::SegmentOf(player)->Lv >= tables.GetSegmentTemplate(segment)->Lv;
    return isOpen ? point : nullptr;
}

std::int32_t Visit(Player& player, const CLStoryVisitPointReq& request, CLStoryVisitPointRsp& answer) {
    if (OpenPoint(player, request.LevelPointId) == nullptr) return answer.CODE_ERROR;
    Flags::Set(player, GameDataManager::GetStoryLevelPointVisitKey(request.LevelPointId), 1);
    return OK;
}

std::int32_t Clear(Player& player, const CLStoryModeClearLevelReq& request,
                   CLStoryModeClearLevelRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point)) return answer.CODE_ERROR;
    Flags::Set(player, GameDataManager::GetStoryLevelIdKey(point->Id), 1);
    return OK;
}

std::int32_t TakeStars(Player& player, const CLStoryReceivePointStarReq& request,
                       CLStoryReceivePointStarRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point) || !IsClear(player, point->Id))
        return answer.CODE_ERROR;
    const Array<std::int32_t>&stars = *request.RewardCondId, &all = *point->RewardCond;
    if (!std::ranges::all_of(stars, [&](std::int32_t star) { return std::ranges::count(all, star) == 1; }))
        return answer.CODE_ERROR;
    const Lobby& lobby = player.Lobby();
    Goods goods;
    for (const std::int32_t star : stars) {
        const std::string flag = GameDataManager::GetStoryLevelRewardKey(point->Id, star);
        if (Flags::Get(player, flag) != 0) continue;
        Flags::Set(player, flag, 1);
        Flags::Add(player, "fCount_storyMedals", 1);
        if (const auto row = lobby.Tables().GetStoryClearCond(star))
            goods.Add(Rewards::Of(lobby, row->RewardId));
    }
    Pay(player, goods);
    return OK;
}

std::int32_t TakeConsolation(Player& player, const CLStoryReceivePointFailRewardReq& request,
                             CLStoryReceivePointFailRewardRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point)) return answer.CODE_ERROR;
    Pay(player, {});
    return OK;
}

// ---- Medals

std::int32_t CountStars(const Player& player, std::int32_t levelId) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto level = tables.GetStoryLevel(levelId);
    std::int32_t count = 0;
    if (level == nullptr) return count;
    for (const std::int32_t id : *level->LevelPoints)
        for (const std::int32_t star : *tables.GetStoryLevelPoint(id)->RewardCond)
            count += Flags::Get(player, GameDataManager::GetStoryLevelRewardKey(id, star)) == 1 ? 1 : 0;
    return count;
}

std::int32_t GetStars(Player& player, const CLStoryMMedalCountReq& request, CLStoryMMedalCountRsp& answer) {
    answer.ClearCount = CountStars(player, request.LevelId);
    return OK;
}

std::int32_t TakeMedal(Player& player, const CLStoryReceiveMedalReq& request,
                       CLStoryReceiveMedalRsp& answer) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto level = tables.GetStoryLevel(request.LevelId);
    const auto medal = tables.GetStoryMedalReward(request.MedalId);
    if (level == nullptr || medal == nullptr || std::ranges::count(*level->MedalReward, medal->Id) == 0 ||
        CountStars(player, level->Id) < medal->Medal ||
        !Rewards::Give(player, medal->RewardId, ItemSourceEnum::None))
        return answer.CODE_ERROR;
    return OK;
}

}  // namespace

void AddStories(Services& services) {
    services.Handle(Visit);
    services.Handle(Clear);
    services.Handle(TakeStars);
    services.Handle(TakeConsolation);
    services.Handle(GetStars);
    services.Handle(TakeMedal);
    services.Lobby.On<SingleGameOver>().Add(TakeDown);
}

}  // namespace Gate::Server
