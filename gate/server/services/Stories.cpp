/*
 * Runs the story mode: visiting and clearing points, taking stars and consolation prizes, and
 * earning medals and letters. TakeDown notes the last finished game of each player, and a point
 * can be cleared or rewarded only while that note names its map. Pay turns the game into goods and
 * wipes the note, so each noted game pays once. What a player has reached is kept in flags, from
 * which stars are counted anew whenever they are needed. A point must be cleared before its stars
 * can be taken.
 */
#include <algorithm>

#include "gate/server/Flags.h"
#include "gate/server/Mails.h"
#include "gate/server/PerRole.h"
#include "gate/server/Rewards.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "gate/server/Skills.h"
#include "protocol/messages/race/StoryMode.schema.h"
#include "tables/sheets/KnownNumbers.h"
#include "tables/sheets/StoryNeeds.h"
#include "tables/sheets/TimeToGo.h"

using namespace Varnis;
using namespace Kavra::Data::Proto;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemSourceEnum;
using Point = Ref<const Kavra::Data::Table::Data::T_StoryLevelPoint>;

namespace Gate::Server {

namespace {

// ---- Games. The client tells how a game went, but the player has to have played it.

struct Played {
    std::int32_t MapId = 0;  // 0 when its prize was given
    DateTime At;
    TimeSpan Passed;  // since the game before
};
using Games = PerRole<Played>;

// Overwrites the note of the game before, so a game whose prize was not taken by then can no
// longer be paid.
void TakeDown(Player& player, const SingleGameOver& news) {
    Lobby& lobby = player.Lobby();
    Played& last = lobby.Get<Games>()[player.Id()];
    const DateTime now = lobby.Clock.Now();
    // A game that ends too soon after the last noted one is ignored. The old time stays, so the
    // next game is still measured from the last one that was noted.
    if (now - last.At < TimeSpan::FromSeconds(Seasons::kShortestGame)) return;
    // The new value is built in full before it is assigned, so the difference still uses the time
    // of the game before.
    last = {news.MapId, now, now - last.At};
}

// Once Pay has set the MapId to 0, the game no longer matches the map of a point.
bool HasPlayed(const Player& player, const Point& point) {
    return player.Lobby().Get<Games>()[player.Id()].MapId == point->MapId;
}

// The longest time that the player can have run, since the server does not know when a game began.
std::int64_t SecondsOnCourse(const Lobby& lobby, const Played& game) {
    const auto map = lobby.Tables().GetMapTemplate(game.MapId);
    const std::int64_t passed = game.Passed.Ticks() / TimeSpan::TicksPerSecond;
    // The time to get going is taken off first. If 200 seconds passed, 20 of them to get going,
    // 180 remain, and a map with a limit of 150 counts 150. The lower bound keeps a very short gap
    // from giving negative goods.
    return std::clamp<std::int64_t>(passed - Kavra::Data::TimeToGo(*map), 0, map->TimeLim);
}

// Gives what every game brings, together with `goods`, since each gain opens a window. Each minute is worth
// the same, so that nobody gets rich by losing, or by winning the shortest game again and again.
void Pay(Player& player, Goods goods) {
    constexpr int minute = 60;
    const Lobby& lobby = player.Lobby();
    // This has to be a reference, since the note itself is wiped below.
    Played& game = player.Lobby().Get<Games>()[player.Id()];
    const std::int64_t seconds = SecondsOnCourse(lobby, game);
    // Multiplied before it is divided, so that parts of a minute count: 10 coins a minute for 90
    // seconds make 15, where dividing first would make 10.
    for (const auto& [item, count] : Seasons::Prize(lobby, Kavra::Data::Info::GameMode::STORY, 1))
        goods.Add(item, count * seconds / minute);
    // The game is used up even if it brings no goods, so a second request for the same game fails
    // in HasPlayed.
    game.MapId = 0;
    if (!goods.IsEmpty()) Bags::Give(player, Skills::Raise(player, goods), ItemSourceEnum::None);
}

// ---- Points

bool IsClear(const Player& player, std::int32_t point) {
    return Flags::Get(player, GameDataManager::GetStoryLevelIdKey(point)) == 1;
}

// Null for an unknown point, and for one that is closed to the player.
Point OpenPoint(const Player& player, std::int32_t id) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto point = tables.GetStoryLevelPoint(id);
    if (point == nullptr) return nullptr;
    const auto needs = NeedsOf(tables, *point,
                               {.IsClear = [&](std::int32_t before) { return IsClear(player, before); },
                                .Level = tables.GetLevelAndExpByExp(player.Role->exp).Level,
                                .MostPoints = Seasons::MostPoints(player)});
    // A point without needs is open, because all_of is true for an empty list.
    return std::ranges::all_of(needs, &Kavra::Data::StoryNeed::IsMet) ? point : nullptr;
}

struct Stars {
    std::int32_t Earned = 0;
    std::int32_t All = 0;
};

// An unknown level gives 0 of 0 stars. A star is known by its point and its condition together, so
// the same condition on two points counts as two stars.
Stars CountStars(const Player& player, std::int32_t levelId) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto level = tables.GetStoryLevel(levelId);
    Stars stars;
    if (level == nullptr) return stars;
    for (const std::int32_t id : *level->LevelPoints)
        for (const std::int32_t star : *tables.GetStoryLevelPoint(id)->RewardCond) {
            ++stars.All;
            stars.Earned +=
                Flags::Get(player, GameDataManager::GetStoryLevelRewardKey(id, star)) == 1 ? 1 : 0;
        }
    return stars;
}

// ---- How it ends

void WriteOnce(Player& player, std::int32_t letter, const Goods& present) {
    const std::string flag = "fstoryLetter_" + std::to_string(letter);
    if (Flags::Get(player, flag) != 0) return;
    // This key does not match the prefix that AddStories listens for, so setting it does not start
    // WriteLetters again.
    Flags::Set(player, flag, 1);
    Mails::Send(player, letter, present, {player.Role->name});
}

// Sends a letter from Keeper Bo to a player who has cleared the last point of a level, and another one when
// no star is missing. Players who got so far before there were such letters get them when they enter.
void WriteLetters(Player& player) {
    constexpr std::int32_t present = 2008;
    const Lobby& lobby = player.Lobby();
    for (const auto& [id, level] : lobby.Tables().StoryLevelTemplate) {
        // The last entry of LevelPoints stands for the end of the level. The flag in WriteOnce
        // names the letter but not the level, so each letter comes once, from whichever level gets
        // there first.
        if (!IsClear(player, (*level->LevelPoints)[level->LevelPoints->Count() - 1])) continue;
        WriteOnce(player, Kavra::Data::Letters::kTheEnd, Rewards::Of(lobby, present));
        if (const Stars stars = CountStars(player, id); stars.Earned == stars.All)
            WriteOnce(player, Kavra::Data::Letters::kAllStars, {});
    }
}

// ---- On the way

std::int32_t Visit(Player& player, const CLStoryVisitPointReq& request, CLStoryVisitPointRsp& answer) {
    // A visit needs an open point but no game, unlike the requests below.
    if (OpenPoint(player, request.LevelPointId) == nullptr) return answer.CODE_ERROR;
    Flags::Set(player, GameDataManager::GetStoryLevelPointVisitKey(request.LevelPointId), 1);
    return OK;
}

std::int32_t Clear(Player& player, const CLStoryModeClearLevelReq& request,
                   CLStoryModeClearLevelRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point)) return answer.CODE_ERROR;
    // The note of the game is left in place, so that the stars can be taken for the same game
    // afterwards.
    Flags::Set(player, GameDataManager::GetStoryLevelIdKey(point->Id), 1);
    return OK;
}

std::int32_t TakeStars(Player& player, const CLStoryReceivePointStarReq& request,
                       CLStoryReceivePointStarRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point) || !IsClear(player, point->Id))
        return answer.CODE_ERROR;
    const Array<std::int32_t>&stars = *request.RewardCondId, &all = *point->RewardCond;
    // Every star is checked before the first flag is set, so one that does not belong to the point
    // refuses the whole request and changes nothing.
    if (!std::ranges::all_of(stars, [&](std::int32_t star) { return std::ranges::count(all, star) == 1; }))
        return answer.CODE_ERROR;
    const Lobby& lobby = player.Lobby();
    Goods goods;
    for (const std::int32_t star : stars) {
        const std::string flag = GameDataManager::GetStoryLevelRewardKey(point->Id, star);
        // A star taken earlier, or named twice in the request, is skipped and not refused. A
        // player who replays a point thus still gets the prize for his time below.
        if (Flags::Get(player, flag) != 0) continue;
        Flags::Set(player, flag, 1);
        Flags::Add(player, "fCount_storyMedals", 1);
        if (const auto row = lobby.Tables().GetStoryClearCond(star))
            goods.Add(Rewards::Of(lobby, row->RewardId));
    }
    Pay(player, goods);
    return OK;
}

// The point need not be cleared. Since Pay uses up the game, one game brings either stars or a
// consolation, not both.
std::int32_t TakeConsolation(Player& player, const CLStoryReceivePointFailRewardReq& request,
                             CLStoryReceivePointFailRewardRsp& answer) {
    const Point point = OpenPoint(player, request.LevelPointId);
    if (point == nullptr || !HasPlayed(player, point)) return answer.CODE_ERROR;
    Pay(player, {});
    return OK;
}

// ---- Medals

std::int32_t GetStars(Player& player, const CLStoryMMedalCountReq& request, CLStoryMMedalCountRsp& answer) {
    answer.ClearCount = CountStars(player, request.LevelId).Earned;
    return OK;
}

std::int32_t TakeMedal(Player& player, const CLStoryReceiveMedalReq& request,
                       CLStoryReceiveMedalRsp& answer) {
    const GameDataManager& tables = player.Lobby().Tables();
    const auto level = tables.GetStoryLevel(request.LevelId);
    const auto medal = tables.GetStoryMedalReward(request.MedalId);
    // The conditions stand in this order because Rewards::Give is the one that acts: it runs only
    // when the level lists the medal and enough stars are earned. With 9 stars, a medal that needs
    // 10 is refused.
    if (level == nullptr || medal == nullptr || std::ranges::count(*level->MedalReward, medal->Id) == 0 ||
        CountStars(player, level->Id).Earned < medal->Medal ||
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
    services.Lobby.On<EnteredGame>().Add([](Player& player, const EnteredGame&) { WriteLetters(player); });
    services.Lobby.On<FlagChanged>().Add([](Player& player, const FlagChanged& news) {
        // WriteLetters walks through all levels, so it is not run for flags with other keys.
        if (news.Key.View().starts_with("fstoryLevel")) WriteLetters(player);
    });
}

}  // namespace Gate::Server
