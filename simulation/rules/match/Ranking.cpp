#include <algorithm>
#include <tuple>
#include <vector>

#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/frame/ObstacleHooks.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/FightRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/CallMemory.h"
#include "simulation/rules/utilities/IListExtensions.h"

namespace Simulation {

using Lockstep::EntityRef;

namespace {

constexpr int TicksBetweenRankings = 20;
// In seconds. Goals within this time before the end release golden balls.
constexpr Lockstep::Fixed GoldTime = 90;

// A character with the key by which it is ranked: the smallest key comes first. Equal ones stay in the order
// of the frame.
struct Place {
    std::array<std::int64_t, 2> Key;
    int Order;
    EntityRef Entity;
};

// All characters that have not passed the round, sorted by the key that `keyOf` gives them.
class SortedOthers {
public:
    template <class TKeyOf>
    SortedOthers(Frame& frame, const TKeyOf& keyOf) {
        places_.reserve(UsualCount);
        for (const auto [entity, role] : frame.Walk<Role>())
            if (RoleRules::TakesPart(*role) && !frame.Global().GetPlayerResult(frame, role->UUID))
                places_.push_back({keyOf(*role), static_cast<int>(places_.size()), entity});
        std::ranges::sort(places_, [](const Place& one, const Place& other) {
            return std::tie(one.Key, one.Order) < std::tie(other.Key, other.Order);
        });
    }
    auto begin() const noexcept { return places_.begin(); }
    auto end() const noexcept { return places_.end(); }

private:
    static constexpr std::size_t UsualCount = 64;
    CallMemory<UsualCount * sizeof(Place)> memory_;
    std::pmr::vector<Place> places_{&memory_};
};

// Ranks these characters behind those that have passed.
void Rank(Frame& frame, const SortedOthers& places) {
    int rank = FightRules::CountPlayers(frame) - static_cast<int>(places.end() - places.begin());
    for (const Place& place : places) RoleRules::TaskRank(frame, frame.Get<Role>(place.Entity), ++rank);
}

void Rank_Speed(Frame& frame) {
    Rank(frame, SortedOthers(frame, [&](const Role& role) {
             return std::array<std::int64_t, 2>{RoleRules::GetDisSqrFromFinish(frame, role).ToInt()};
         }));
}

void Rank_Oppose(Frame& frame, const Fight& fight) {
    const int winner = FightRules::GetWinTeamIndex(frame, fight);
    for (const auto [entity, role] : frame.Walk<Role>())
        RoleRules::TaskRank(frame, *role, role->_teamIndex == winner ? 1 : 2);
}

void Rank_Integral(Frame& frame) {
    Rank(frame, SortedOthers(frame, [](const Role& role) {
             return std::array<std::int64_t, 2>{-std::int64_t{role.task.score}, role.task.rank};
         }));
}

void FinishOthers(Frame& frame, Fight& fight) {
    const bool isChallenge = frame.RuntimeConfig().GameMode == GameMode::PersonalChallenge;
    const auto byRank = [](const Role& role) { return std::array<std::int64_t, 2>{role.task.rank}; };
    for (const Place& place : SortedOthers(frame, byRank))
        FightRules::PlayerFinish(frame, fight, place.Entity,
                                 isChallenge ? FinishType::Loss : FinishType::Win);
}

// In each team, whoever has the most goals gets the best place. Losers take theirs from the last one up.
void FinishTeams(Frame& frame, Fight& fight) {
    const auto byGoals = [](int direction) {
        return [=](const Role& role) { return std::array<std::int64_t, 2>{direction * role.task.score}; };
    };
    const int winner = FightRules::GetWinTeamIndex(frame, fight);
    for (const Place& place : SortedOthers(frame, byGoals(-1)))
        if (frame.Get<Role>(place.Entity)._teamIndex == winner)
            FightRules::PlayerFinish(frame, fight, place.Entity, FinishType::Win);
    for (const Place& place : SortedOthers(frame, byGoals(1)))
        FightRules::PlayerFinish(frame, fight, place.Entity, FinishType::Loss);
}

bool HasGoldBall(const Frame& frame) {
    for (const auto [entity, ball] : frame.Walk<ItemIceBall>())
        if (ball->type == IceBallEnum::Gold) return true;
    return false;
}

}  // namespace

void FightRules::InitEndGrounpDatas(Frame& frame, Fight& fight) {
    auto& heap = frame.Heap();
    const auto ends = IListExtensions::Renew(frame, fight.endGrounpDatas);
    for (const MapEndGrounp& group : GetMapSetting(frame).endGrounps) {
        const auto places = heap.AllocateList<std::int32_t>(std::max<int>(group.cheerPoints.size(), 1));
        for (std::size_t i = 0; i < group.cheerPoints.size(); ++i) heap.Resolve(places).Add(-1);
        ends.Add({places});
    }
}

void FightRules::PlayerFinish(Frame& frame, Fight& fight, EntityRef roleEntity, FinishType finishType) {
    Role* const role = frame.TryGet<Role>(roleEntity);
    const RuntimeConfig& config = frame.RuntimeConfig();
    // A character that is pushed off the start before the race has lost nothing.
    if (!role || RoleRules::Is(*role, RoleRules::IsFinished) ||
        (config.isNormal && !RoleRules::Is(*role, RoleRules::HasStarted)))
        return;
    const bool isWin = finishType == FinishType::Win, isLimited = config.MaxPassCount != 0;
    // Winners count up from 1, and losers down from MaxPassCount. Rounds::PlaceOf makes places of these
    // numbers.
    const int rank = isWin ? ++fight.PassCount : config.MaxPassCount - ++fight.LossCount + 1;
    const bool passes = isWin && (!isLimited || rank <= config.MaxPassCount);

    if (config.LevelType == LevelType::Speed)
        RoleRules::TaskRank(frame, *role, rank);
    else if (config.LevelType == LevelType::Oppose)
        RoleRules::TaskRank(frame, *role, passes ? 1 : config.PlayerCount);
    else if (config.LevelType == LevelType::Eliminate)
        RoleRules::TaskRank(frame, *role, passes ? 1 : rank);
    frame.Global().PassLevel(frame, role->UUID, rank, passes);
    RoleRules::FinishRace(frame, *role, passes || !isLimited);
}

void FightRules::CheckPlayerFinish_Speed(Frame& frame, Fight& fight, EntityRef roleEntity) {
    if (frame.RuntimeConfig().LevelType == LevelType::Speed)
        PlayerFinish(frame, fight, roleEntity, FinishType::Win);
}

bool FightRules::IsDecided(const Frame& frame, const Fight& fight) {
    const int runners = CountPlayers(frame);
    const int passing = std::clamp<int>(frame.RuntimeConfig().MaxPassCount, 1, std::max(runners - 1, 1));
    return runners - fight.LossCount <= passing;
}

void FightRules::CheckPlayerFinish_Eliminate(Frame& frame, Fight& fight, EntityRef roleEntity) {
    if (frame.RuntimeConfig().LevelType != LevelType::Eliminate) return;
    PlayerFinish(frame, fight, roleEntity, IsDecided(frame, fight) ? FinishType::Win : FinishType::Loss);
    if (Role* const role = frame.TryGet<Role>(roleEntity)) RoleRules::SetEnable(frame, *role, false);
}

void FightRules::CheckPlayerFinish_Integral(Frame& frame, Fight& fight, EntityRef roleEntity, int score) {
    if (frame.RuntimeConfig().LevelType == LevelType::Integral && score >= GetTargetScore(frame))
        PlayerFinish(frame, fight, roleEntity, FinishType::Win);
}

void FightRules::AddIceBallScore(Frame& frame, Fight& fight, int score, std::string_view name,
                                 EntityRef entity) {
    if (frame.IsPredicted() || fight.State != EGameplayState::InProgress) return;
    const int number = name.empty() ? 0 : name.back() - '0';
    const auto teams = frame.Heap().Resolve(fight.teamScores);
    if (number < 1 || number > teams.Count()) return;
    TeamScoreData& team = teams[number - 1];
    team.score += score;
    frame.Events.TeamScoreChange(number - 1, team.score);
    if (Role* const role = frame.TryGet<Role>(entity); role && role->_teamIndex == number) {
        RoleRules::TaskScoreChange(frame, *role, score);
        frame.Events.MatchDataNotice(role->UUID, MatchDataNoticeType::TeamScore, score);
        RoleRules::SendSpeechEvent(frame, *role, SpeechType::Ball2DoorSelf);
    }

    const bool isGoldTime = frame.RuntimeConfig().MaxTime - fight.StateTime < GoldTime;
    frame.Obstacles.GenerateIceBall(
        frame, isGoldTime && !HasGoldBall(frame) ? IceBallEnum::Gold : IceBallEnum::Common);
}

void FightRules::DecideDraw(Frame& frame, Fight& fight) {
    const auto teams = frame.Heap().Resolve(fight.teamScores);
    if (teams.Count() != 2) return;
    // By how many balls the second team is ahead: a ball near the goal of a team lies in the other's half.
    int ahead = 0;
    for (const auto [entity, ball] : frame.Walk<ItemIceBall>()) {
        const auto distanceTo = [&, place = frame.Get<Lockstep::Transform3D>(entity).Position](int team) {
            for (const auto [area, goal] : frame.Walk<GoalArea>())
                if (goal->id == team)
                    return (frame.Get<Lockstep::Transform3D>(area).Position - place).Horizontal().Length();
            return Lockstep::Fixed::Zero;
        };
        const Lockstep::Fixed first = distanceTo(1), second = distanceTo(2);
        ahead += (second < first) - (first < second);
    }
    if (ahead == 0) ahead = frame.Random().Next(0, 2) * 2 - 1;
    TeamScoreData& winner = teams[ahead > 0 ? 1 : 0];
    frame.Events.TeamScoreChange(ahead > 0 ? 1 : 0, ++winner.score);
}

void FightRules::FinishRace(Frame& frame, Fight& fight) {
    if (frame.IsPredicted()) return;
    switch (frame.RuntimeConfig().LevelType) {
        case LevelType::Speed:
            Rank_Speed(frame);
            FinishOthers(frame, fight);
            break;
        case LevelType::Oppose:
            FinishTeams(frame, fight);
            break;
        case LevelType::Eliminate:
            for (const auto [entity, role] : frame.Walk<Role>())
                PlayerFinish(frame, fight, entity, FinishType::Win);
            break;
        case LevelType::Integral:
            Rank_Integral(frame);
            FinishOthers(frame, fight);
            break;
    }
    frame.Log(Lockstep::LogLevel::Debug, "RaceFinished");
    frame.Events.RaceFinished();
}

void FightRules::UpdateLevel(Frame& frame, Fight& fight) {
    if (frame.Number() % TicksBetweenRankings != 0) return;
    const LevelType type = frame.RuntimeConfig().LevelType;
    if (type == LevelType::Speed) Rank_Speed(frame);
    if (type == LevelType::Oppose) Rank_Oppose(frame, fight);
    if (type == LevelType::Integral) Rank_Integral(frame);
}

int FightRules::GetWinTeamIndex(const Frame& frame, const Fight& fight) {
    const auto teams = frame.Heap().Resolve(fight.teamScores);
    const auto isBehind = [](const TeamScoreData& one, const TeamScoreData& other) {
        return one.score < other.score;
    };
    return static_cast<int>(std::max_element(teams.begin(), teams.end(), isBehind) - teams.begin()) + 1;
}

int FightRules::GetTargetScore(const Frame& frame) {
    const int score = frame.RuntimeConfig().TargetScore;
    return score == 0 ? 80 : score;
}

}  // namespace Simulation
