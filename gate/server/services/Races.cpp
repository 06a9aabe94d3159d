#include <algorithm>
#include <ranges>
#include <utility>
#include <vector>

#include "framework/core/collections/ArrayOf.h"
#include "gate/server/Courses.h"
#include "gate/server/Flags.h"
#include "gate/server/PerRole.h"
#include "gate/server/Referees.h"
#include "gate/server/Seasons.h"
#include "gate/server/Services.h"
#include "gate/server/Skills.h"
#include "protocol/messages/match/BattleReports.schema.h"
#include "protocol/messages/shop/Items.schema.h"
#include "tables/sheets/KnownNumbers.h"

using namespace Varnis;
using namespace Kavra::Data::Info;
using namespace Kavra::Data::Proto;
using Kavra::Data::ItemSourceEnum;

namespace Gate::Server {

namespace {

constexpr int kKeptRaces = 20;
// Reports with more are refused: nobody falls, hits or scores more often in a round.
constexpr std::int32_t kMostOfAnything = 100'000;

// The race of a player, or his last one.
struct Race {
    RaceBegan Start;
    std::vector<RoundPlayed> Played = {};  // results of the referee, round by round
    std::size_t Reported = 0;              // how many rounds the client has reported
    std::int32_t Rank = 0;                 // in the last reported round
    bool HasFallen = false;
    bool HasPassed = false;  // at least one round, and not by standing still
    bool IsOver = false;
    Goods Prize = {};
    bool HasTeamWon = false;
    std::size_t JumpsCounted = 0;  // how many rounds were reported when jumps were counted last
};
using Races = PerRole<Race>;

Race* RaceOf(const Player& player) {
    auto& races = player.Lobby().Get<Races>();
    const auto found = races.find(player.Id());
    return found == races.end() ? nullptr : &found->second;
}

// ---- Profiles

std::int32_t GetLastRaces(Player& player, const CLGetLastRaceReq& request, CLGetLastRaceRsp& answer) {
    answer.RaceInfo = player.Share<QuenRaceInfo>();
    answer.RaceList = MakeRef<ArrayList<Ref<SeasonRaceItem>>>();
    for (const Ref<SeasonRaceItem>& race : *answer.RaceInfo->RaceList)
        if (answer.RaceList->Count() < request.count) answer.RaceList->Add(race);
    return OK;
}

// What lists show of other players: what they do now, and their points.
Ref<QuenRaceInfo> ProfileOf(const Player& other) {
    const auto& known = other.Look<QuenRaceInfo>();
    auto profile = QuenRaceInfo::Create();
    profile->state = known.state;
    profile->segmentScore = known.segmentScore;
    return profile;
}

std::int32_t GetProfiles(Player& player, const CLGetRaceInfoReq& request, CLGetRaceInfoRsp& answer) {
    std::vector<Ref<QuenRaceInfo>> profiles;
    // His own one is whole, and far longer. He gets it once, however often he asks for it.
    bool hasOwn = false;
    for (const Text& id : *request.RoleId) {
        const Player* const other = player.Lobby().Players.Find(id);
        const bool isOwn = other == &player && !std::exchange(hasOwn, true);
        profiles.push_back(other == nullptr ? QuenRaceInfo::Create()
                           : isOwn          ? other->Share<QuenRaceInfo>()
                                            : ProfileOf(*other));
    }
    answer.RaceInfo = ArrayOf(profiles);
    return OK;
}

// ---- Rounds

std::int32_t PointsFor(const Player& player, const Race& race, std::int32_t place) {
    const auto row = player.Lobby().Tables().GetSegmentRankReward(place);
    return race.Start.GameMode == GameMode::RANK && row != nullptr ? row->SegmentReward : 0;
}

// The last place in the player's present round.
std::int32_t LastPlace(const Race& race) {
    const std::vector<std::int32_t>& passing = race.Start.Passing;
    const bool isFirst = race.Reported == 0 || race.Reported > passing.size();
    return isFirst ? race.Start.Members : passing[race.Reported - 1];
}

// Called once for each race.
void GivePrize(Player& player, Race& race) {
    const Lobby& lobby = player.Lobby();
    race.Prize =
        Skills::Raise(player, Seasons::Prize(lobby, race.Start.GameMode, race.Rank, race.Start.TeamTemplate));
    Bags::Give(player, race.Prize, ItemSourceEnum::GAME_REWARD);
}

bool IsPossible(const CLSubmitGameEndDataReq& report) {
    const SeasonRaceItem& item = *report.raceItem;
    return item.recordTime >= 0 &&
           std::ranges::all_of(std::initializer_list<std::int32_t>{report.speedDown, report.speedReborn,
                                                                   report.interfereCount, report.opposeRate,
                                                                   report.swoopCount, report.forwardDistance,
                                                                   report.teamRaceScore, item.mileage},
                               [](std::int32_t value) { return value >= 0 && value <= kMostOfAnything; });
}

// The player's report of a round, with everything that the server knows better: also how the round went out
// for him.
CLSubmitGameEndDataReq Complete(const Player& player, const CLSubmitGameEndDataReq& request,
                                const Race& race) {
    const Lobby& lobby = player.Lobby();
    CLSubmitGameEndDataReq report = request;
    report.roleId = player.Id();
    report.IsNewRace = race.Reported == 0;
    report.raceItem = MakeRef<SeasonRaceItem>(*request.raceItem);
    SeasonRaceItem& item = *report.raceItem;
    const std::vector<std::int32_t>& maps = race.Start.Maps;
    item.seasonRaceId = Seasons::Current(lobby);
    item.GameMode = race.Start.GameMode;
    item.PlayerNumMode = race.Start.PlayerNumMode;
    item.mapId = maps[race.Reported];
    item.time = lobby.Clock.Seconds();
    const RoundPlayed& played = race.Played[race.Reported];
    item.isWin = played.IsThrough;
    item.rank = report.eliminateRank = played.Rank;
    item.isChampion = item.isWin && item.rank == 1 && race.Reported + 1 == maps.size();
    if (const auto map = lobby.Tables().GetMapTemplate(item.mapId)) report.GamePlayMode = map->MapType;
    return report;
}

void AddToProfile(QuenRaceInfo& profile, const CLSubmitGameEndDataReq& report) {
    const auto keep = [](auto& list) {
        if (list.Count() > kKeptRaces) list.RemoveAt(kKeptRaces);
    };
    const auto add = [&](ArrayList<std::int32_t>& list, std::int32_t value) {
        list.Insert(0, value);
        keep(list);
    };
    profile.RaceList->Insert(0, report.raceItem);
    keep(*profile.RaceList);
    add(*profile.speedDown, report.speedDown);
    add(*profile.speedReborn, report.speedReborn);
    add(*profile.eliminateRank, report.eliminateRank);
    add(*profile.interfereCount, report.interfereCount);
    add(*profile.opposeRate, report.opposeRate);
    ++profile.TotalGround;
}

// Counts what tasks ask for.
void CountUp(Player& player, const CLSubmitGameEndDataReq& report, bool hasRun) {
    const auto count = [&](std::string_view key, std::int32_t more) {
        if (more > 0) Flags::Add(player, key, more);
    };
    count("fCount_rebirths", report.speedReborn);
    if (report.GamePlayMode == Kavra::Data::MapTypes::kBallGame)
        count("fCount_ballPoints", report.teamRaceScore);
    if (!report.raceItem->isWin || !hasRun) return;
    // Each course counts once a week.
    const std::string course = "wCourse_" + std::to_string(report.raceItem->mapId);
    if (Flags::Get(player, course) != 0) return;
    Flags::Set(player, course, 1);
    count("fCount_courses", 1);
}

// Nobody comes back on a survival course, so whoever is out has fallen.
bool HasFallen(const CLSubmitGameEndDataReq& report) {
    return report.speedReborn > 0 ||
           (report.GamePlayMode == Kavra::Data::MapTypes::kSurvival && !report.raceItem->isWin);
}

void EndRace(Player& player, Race& race, std::int32_t points) {
    race.IsOver = true;
    Seasons::AddPoints(player, points);
    // A player who leaves in the first round gets no prize.
    if (race.Reported == 0) return;
    GivePrize(player, race);
    const GameMode mode = race.Start.GameMode;
    if ((mode == GameMode::CLUB || mode == GameMode::CLUBCURLING) &&
        std::ranges::any_of(race.Played, &RoundPlayed::HasRun))
        Flags::Add(player, "fCount_clubRaces", 1);
    player.Lobby().On<RaceOver>()(player, RaceOver{race.Start, race.Rank});
}

// True when the round was reported before: a client that has missed the answer reports it once more. No
// course comes twice in a race.
bool IsCounted(const CLSubmitGameEndDataReq& report, const Race& race) {
    return std::ranges::count(race.Start.Maps | std::views::take(race.Reported), report.raceItem->mapId) > 0;
}

std::int32_t ReportRound(Player& player, const CLSubmitGameEndDataReq& request,
                         CLSubmitGameEndDataRsp& answer) {
    Race* const race = RaceOf(player);
    if (race != nullptr && IsCounted(request, *race)) return OK;
    // Without a result of the referee, the player has taken no part in the round.
    if (race == nullptr || race->IsOver || race->Played.size() <= race->Reported || !IsPossible(request))
        return answer.CODE_ERROR;
    const CLSubmitGameEndDataReq report = Complete(player, request, *race);
    ++race->Reported;
    race->Rank = report.raceItem->rank;
    AddToProfile(player.Get<QuenRaceInfo>(), report);
    const bool hasRun = race->Played[race->Reported - 1].HasRun;
    CountUp(player, report, hasRun);
    race->HasFallen |= HasFallen(report);
    race->HasPassed |= hasRun && report.raceItem->isWin;
    // A player who does not get through is out.
    if (!report.raceItem->isWin || race->Reported == race->Start.Maps.size()) {
        if (race->HasPassed && !race->HasFallen) Flags::Add(player, "fCount_dryRaces", 1);
        EndRace(player, *race, PointsFor(player, *race, race->Rank));
    }
    Seasons::PushProfile(player);
    player.Lobby().On<Raced>()(player, Raced{report, report.raceItem->seasonRaceId, hasRun});
    return OK;
}

void BeginRace(Player& player, const RaceBegan& news) {
    Lobby& lobby = player.Lobby();
    lobby.Get<Courses>();  // begins to read them, for the referee
    lobby.Get<Races>().insert_or_assign(player.Id(), Race{.Start = news, .IsOver = news.Maps.empty()});
}

void KeepResult(Player& player, const RoundPlayed& news) {
    Race* const race = RaceOf(player);
    // A match that everybody has left may begin anew, and repeats its results. A player who was out stays
    // out.
    if (race == nullptr || !std::cmp_equal(news.Round, race->Played.size())) return;
    if (race->Played.empty() || race->Played.back().IsThrough) race->Played.push_back(news);
}

// A player who leaves is the last one of his round, in all that he gets for it.
void LeaveRace(Player& player, const RaceLeft& news) {
    Race* const race = RaceOf(player);
    if (race == nullptr || race->IsOver) return;
    // Results that his client could not report any more count all the same.
    for (; race->Reported < race->Played.size(); ++race->Reported)
        race->Rank = race->Played[race->Reported].Rank;
    const std::size_t rounds = race->Played.size();
    const bool isDone = rounds > 0 && (!race->Played.back().IsThrough || rounds == race->Start.Maps.size());
    if (!isDone) race->Rank = LastPlace(*race);
    const std::int32_t points = PointsFor(player, *race, race->Rank);
    EndRace(player, *race, news.IsExcused ? std::max(0, points) : points);
    if (race->Reported == 0) player.Lobby().On<RaceMissed>()(player, RaceMissed{race->Start, news.IsExcused});
    Seasons::PushProfile(player);
}

// ---- Around a race

// A client reports that its team has won when the player himself was already out.
std::int32_t ReportTeamWin(Player& player, const CLGameEliminateTeamWinReq&,
                           CLGameEliminateTeamWinRsp& answer) {
    Race* const race = RaceOf(player);
    if (race == nullptr || race->Reported == 0 || !race->IsOver || race->HasTeamWon ||
        race->Start.PlayerNumMode != PlayerNumMode::MULTIPLE)
        return answer.CODE_ERROR;
    race->HasTeamWon = true;
    (*player.Get<QuenRaceInfo>().RaceList)[0]->isWin = true;
    Seasons::PushProfile(player);
    return OK;
}

// Prizes are given with the report. This only tells what the last one was.
std::int32_t GetPrize(Player& player, const BattleMatchResultRequest&, BattleMatchResultResponse& answer) {
    const Race* const race = RaceOf(player);
    if (race == nullptr || !race->IsOver) return answer.CODE_ERROR_ReadConfigTable;
    std::vector<Ref<ItemSnap>> items;
    for (const auto& [id, count] : race->Prize) {
        items.push_back(MakeRef<ItemSnap>());
        items.back()->template_id = id;
        items.back()->num = count;
    }
    answer.items = ArrayOf(items);
    return OK;
}

// Always refused: rewards are given with the report.
std::int32_t GrantReward(Player&, const CLGrantGameRewardReq&, CLGrantGameRewardRsp& answer) {
    return answer.CODE_ERROR;
}

// Takes what tasks count and the reports lack: how often the player has jumped in the round that he reported
// last.
std::int32_t TakeTaskInfo(Player& player, const BattleTaskInfoRequest& request, KavraResponse& answer) {
    constexpr std::int32_t mostJumps = 1'000;
    Race* const race = RaceOf(player);
    if (request.tasktype != static_cast<std::int32_t>(ConditonType::GameJump) || race == nullptr ||
        request._params->Count() != 1)
        return answer.CODE_ERROR;
    const std::int32_t jumps = (*request._params)[0];
    if (jumps < 1 || jumps > mostJumps || race->JumpsCounted == race->Reported) return answer.CODE_ERROR;
    race->JumpsCounted = race->Reported;
    player.Lobby().On<Jumped>()(player, Jumped{jumps});
    return OK;
}

}  // namespace

void AddRaces(Services& services) {
    services.Handle(GetLastRaces);
    services.Handle(GetProfiles);
    services.HandleAfter([&lobby = services.Lobby](auto goOn) { lobby.Get<Referees>().AfterAll(goOn); },
                         ReportRound);
    services.Handle(ReportTeamWin);
    services.Handle(GetPrize);
    services.Handle(GrantReward);
    services.Handle(TakeTaskInfo);
    services.Lobby.On<RaceBegan>().Add(BeginRace);
    services.Lobby.On<RoundPlayed>().Add(KeepResult);
    services.Lobby.On<RaceLeft>().Add(LeaveRace);
}

}  // namespace Gate::Server
