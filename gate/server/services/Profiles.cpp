#include <algorithm>
#include <utility>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/News.h"
#include "gate/server/Profiles.schema.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "protocol/messages/friend/Friends.schema.h"
#include "protocol/messages/rank/Rankings.schema.h"
#include "protocol/messages/role/Players.schema.h"
#include "protocol/messages/role/Progress.schema.h"
#include "protocol/messages/role/RoleMessages.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using Kavra::Data::SeasonInfoEnum;
using Kavra::Data::Proto::CLSubmitGameEndDataReq;
using Kavra::Data::Proto::QuenRaceInfo;
using Kavra::Data::Proto::SeasonRaceItem;

namespace Gate::Server {

namespace {

// ---- Likes. Everybody can like another once a day.

// Those of this day and this week. Whoever counts a new one also touches the player.
Ref<QuenRankInfo> LikesOf(const Player& player) {
    const ServerClock& clock = player.Lobby().Clock;
    const auto likes = player.Share<QuenRankInfo>();
    if (ServerClock::DayOf(likes->LikeTime) != clock.Day()) likes->LikedRoleList->Clear();
    if (ServerClock::WeekOf(likes->LikeWeekTime) != clock.Week()) likes->LikeWeek = 0;
    return likes;
}

std::int32_t DoLike(Player& player, const CLDoLikeReq& request, CLDoLikeRsp& answer) {
    Lobby& lobby = player.Lobby();
    Player* const other = lobby.Players.Find(request.RoleId);
    QuenRankInfo& own = *LikesOf(player);
    if (other == nullptr || other == &player || own.LikedRoleList->Contains(other->Id()))
        return answer.CODE_ERROR;
    own.LikedRoleList->Add(other->Id());
    own.LikeTime = lobby.Clock.Seconds();
    QuenRankInfo& its = *LikesOf(*other);
    other->Touch();
    ++its.Like;
    ++its.LikeWeek;
    its.LikeWeekTime = lobby.Clock.Seconds();
    lobby.On<LikeGiven>()(player, LikeGiven{*other});
    lobby.On<LikeGot>()(*other, LikeGot{player});
    return OK;
}

std::int32_t GetLikes(Player& player, const CLGetRankInfoReq& request, CLGetRankInfoRsp& answer) {
    const Player* const other =
        request.RoleId.IsNullOrEmpty() ? &player : player.Lobby().Players.Find(request.RoleId);
    if (other == nullptr) return answer.CODE_ERROR;
    answer.QuenRankInfo = LikesOf(*other);
    if (other == &player) return OK;
    // Others are not told whom a player likes.
    answer.QuenRankInfo = MakeRef<QuenRankInfo>(*answer.QuenRankInfo);
    answer.QuenRankInfo->LikedRoleList = MakeRef<ArrayList<Text>>();
    return OK;
}

// ---- Statistics

void Count(RaceCount& count, const CLSubmitGameEndDataReq& report) {
    ++count.Races;
    count.Ranks += report.raceItem->rank;
    count.Champions += report.raceItem->isChampion ? 1 : 0;
    count.Wins += report.raceItem->isWin ? 1 : 0;
}

// `kind` is the kind of the map, as reports tell it.
RaceCount& OfKind(SeasonStatistics& season, std::int32_t kind) {
    return kind == Kavra::Data::MapTypes::kRace       ? *season.Speed
           : kind == Kavra::Data::MapTypes::kSurvival ? *season.Survival
                                                      : *season.Team;
}

// What a season begins with: the points of the season before carry over.
Ref<SeasonStatistics> MakeSeason(const Player& player, std::int32_t id) {
    auto season = MakeRef<SeasonStatistics>();
    std::int32_t before = 0;
    for (const auto& [other, its] : *player.Look<Statistics>().Seasons) {
        if (other >= id || other < before) continue;
        before = other;
        season->SegmentScore = season->MaxSegmentScore = its->SegmentScore;
    }
    return season;
}

Ref<SeasonStatistics> SeasonOf(Player& player, std::int32_t id) {
    Ref<SeasonStatistics> season;
    player.Get<Statistics>().Seasons->TryGetOrCreate(id, season,
                                                     [&](std::int32_t) { return MakeSeason(player, id); });
    return season;
}

void TakeDownScore(const Player& player, SeasonStatistics& season) {
    season.SegmentScore = player.Look<QuenRaceInfo>().segmentScore;
    season.MaxSegmentScore = std::max(season.MaxSegmentScore, season.SegmentScore);
}

void TakeDown(Player& player, const Raced& news) {
    const Ref<SeasonStatistics> season = SeasonOf(player, news.SeasonId);
    const CLSubmitGameEndDataReq& report = news.Report;
    Count(*season->All, report);
    // In a hunt, everybody plays alone.
    if (report.GamePlayMode != Kavra::Data::MapTypes::kHunt)
        Count(OfKind(*season, report.GamePlayMode), report);
    season->Distance += report.forwardDistance;
    season->Falls += report.speedReborn;
    season->TeamScore += report.teamRaceScore;
    season->ChampionsInARow = report.raceItem->isChampion ? season->ChampionsInARow + 1 : 0;
    season->MostChampionsInARow = std::max(season->MostChampionsInARow, season->ChampionsInARow);
    TakeDownScore(player, *season);
    if (std::exchange(player.Role->isNew, false)) player.PushRole({RoleChangeField::None});
}

std::int32_t Average(const RaceCount& count) {
    return count.Races == 0 ? 0 : static_cast<std::int32_t>(count.Ranks * 10'000 / count.Races);
}

// Finds a player by the uuid of his role, or of his account, as the profile asks. An account stands for the
// role that was played last.
const Player* FindByAnyUuid(const Lobby& lobby, const Text& uuid) {
    if (const Player* const player = lobby.Players.Find(uuid)) return player;
    const Account* const account = lobby.Players.FindByUuid(uuid);
    if (account == nullptr) return nullptr;
    const Player* const last = lobby.Players.Find(account->LastRoleID);
    return last != nullptr || account->Roles->Count() == 0
               ? last
               : lobby.Players.Find((*account->Roles)[0]->Info->uuid);
}

bool HidesRaces(const Player& other, const Player& from) {
    return &other != &from && other.Role->is_hide_data;
}

std::int32_t GetSeason(Player& player, const ClientMatchDetailInfoReq& request,
                       ClientMatchDetailInfoRsp& answer) {
    const Player* const other = FindByAnyUuid(player.Lobby(), request.uuid);
    if (other == nullptr || HidesRaces(*other, player)) return answer.CODE_ERROR;
    Ref<SeasonStatistics> season = other->Look<Statistics>().Seasons->Get(request.MatchId);
    if (season == nullptr) season = MakeSeason(*other, request.MatchId);
    const RaceCount &all = *season->All, &speed = *season->Speed, &survival = *season->Survival,
                    &team = *season->Team;
    using enum SeasonInfoEnum;
    answer.MatchDetailInfo = MakeRef<HashMap<SeasonInfoEnum, std::int32_t>>(
        std::initializer_list<std::pair<SeasonInfoEnum, std::int32_t>>{
            {avgRank, Average(all)},
            {raceCount, all.Races},
            {championCount, all.Champions},
            {forwardDistance, static_cast<std::int32_t>(season->Distance)},
            {maxContinuousChampionCount, season->MostChampionsInARow},
            {winCount, all.Wins},
            {winRate, all.Races == 0 ? 0 : all.Wins * 10'000 / all.Races},
            {speedRaceCount, speed.Races},
            {speedRaceChampionCount, speed.Champions},
            {speedAvgRank, Average(speed)},
            {survivalRaceCount, survival.Races},
            {survivalRaceChampionCount, survival.Champions},
            {survivalAvgRank, Average(survival)},
            {teamRaceCount, team.Races},
            {teamRaceScore, static_cast<std::int32_t>(season->TeamScore)},
            {teamRaceWinCount, team.Wins},
            {segmentScore, season->SegmentScore},
            {maxSegmentScore, season->MaxSegmentScore}});
    return OK;
}

constexpr float kLeast = 0.2f;

// How far the corners of the chart reach out, up to 1: speed, survival, team play, and staying on the course.
Ref<Array<float>> Strengths(const Statistics& statistics) {
    RaceCount speed, survival, team;
    std::int64_t races = 0, falls = 0;
    const auto add = [](RaceCount& sum, const RaceCount& more) {
        sum.Races += more.Races;
        sum.Ranks += more.Ranks;
        sum.Wins += more.Wins;
    };
    for (const Ref<SeasonStatistics>& season : statistics.Seasons->Values()) {
        add(speed, *season->Speed);
        add(survival, *season->Survival);
        add(team, *season->Team);
        races += season->All->Races;
        falls += season->Falls;
    }
    const auto share = [](std::int64_t part, std::int64_t all) {
        return all == 0 ? kLeast : std::max(kLeast, static_cast<float>(part) / static_cast<float>(all));
    };
    return ArrayOf({share(speed.Wins, speed.Races), share(survival.Wins, survival.Races),
                    share(team.Wins, team.Races), share(races, races + falls)});
}

// ---- The card

// What the window of a profile shows of a role, and what it needs for its requests.
Ref<QuenRoleInfo> CardOf(const QuenRoleInfo& role) {
    const Ref<QuenRoleInfo> card = ForOthers(role);
    card->account_uuid = role.account_uuid;
    card->create_time = role.create_time;
    card->role_sign = role.role_sign;
    card->tags = role.tags;
    card->show_avatars = role.show_avatars;
    card->show_bg = role.show_bg;
    card->show_title = role.show_title;
    card->is_hide_data = role.is_hide_data;
    return card;
}

std::int32_t GetCard(Player& player, const ClientGetPlayerInfoRequest& request,
                     ClientGetPlayerInfoResponse& answer) {
    const Player* const other = player.Lobby().Players.Find(request.c2s_uuid);
    if (other == nullptr) return answer.CODE_ERROR_PlayerNotFound;
    answer.s2c_data = CardOf(*other->Role);
    return OK;
}

std::int32_t GetDetails(Player& player, const ClientGetPlayerDetailInfoRequest& request,
                        ClientGetPlayerDetailInfoResponse& answer) {
    const Player* const other = player.Lobby().Players.Find(request.c2s_uuid);
    if (other == nullptr) return answer.CODE_ERROR_PlayerNotFound;
    const auto& races = other->Look<QuenRaceInfo>();
    const auto& statistics = other->Look<Statistics>();
    answer.RoleSnap = other == &player ? other->Role : CardOf(*other->Role);
    answer.FourDimensionalData = Strengths(statistics);
    answer.RaceList = HidesRaces(*other, player) ? MakeRef<ArrayList<Ref<SeasonRaceItem>>>() : races.RaceList;
    answer.CurrentSegment = races.segmentScore;
    answer.MaxSegment = Seasons::MostPoints(*other);
    for (const Ref<SeasonStatistics>& season : statistics.Seasons->Values())
        answer.TotalMatchCount += season->All->Races;
    answer.AchievementPoint = other->Look<AchievementData>().AchievePoint;
    answer.LikeCount = other->Look<QuenRankInfo>().Like;
    answer.IsFriend = std::ranges::any_of(*player.Look<QuenFriendInfo>().FriendList,
                                          [&](const auto& one) { return one->RoleId == other->Id(); });
    answer.IsLike = LikesOf(player)->LikedRoleList->Contains(other->Id());
    return OK;
}

}  // namespace

void AddProfiles(Services& services) {
    services.Handle(DoLike);
    services.Handle(GetLikes);
    services.Handle(GetSeason);
    services.Handle(GetCard);
    services.Handle(GetDetails);
    services.Lobby.On<Raced>().Add(TakeDown);
    services.Lobby.On<ScoreChanged>().Add([](Player& player, const ScoreChanged&) {
        TakeDownScore(player, *SeasonOf(player, Seasons::Current(player.Lobby())));
    });
}

}  // namespace Gate::Server
