/*
 * Drives the match through its states: the first player opens it, waiting and start run out by
 * time, the race lasts until CheckFinish ends it, and after a short show of the result the course
 * is destroyed. SetState sets the clock to zero and does the work that belongs to entering a
 * state, so StateTime counts from the state's beginning. The course is set up on entering Waiting,
 * and its systems end their round before the entities go. A test round skips the timed steps and
 * has no end.
 */
#include "simulation/rules/match/FightRules.h"

#include "platform/lockstep/entities/BuiltInComponents.h"
#include "simulation/model/systems/Systems.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/CallMemory.h"

namespace Simulation {

using Lockstep::Fixed;

namespace {

constexpr Fixed TenSeconds = 10;

// True in one tick at most while a state lasts, as the old time is left out and the new one
// counts. For 10, the tick from 9.98 to 10.01 gives true, and the next one, from 10.01, gives
// false.
bool Crossed(const Fight& fight, Fixed time) {
    return fight.lastStateTime < time && time <= fight.StateTime;
}

// Calls all systems that have work between two rounds. An error in one of them is logged, and the others go
// on.
template <class TCall>
void ForRoundSystems(Frame& frame, const TCall& call) {
    for (const auto& system : frame.Systems())
        if (auto* const found = dynamic_cast<RoundSystem*>(system.get()))
            frame.Guard([&] { frame.RunAs(*found, [&] { call(*found); }); });
}

void InitCurSystems(Frame& frame) {
    // For the first round, the run itself has initialised the systems.
    if (frame.RuntimeConfig().RoundCount == 0) return;
    ForRoundSystems(frame, [&](RoundSystem& system) {
        frame.Log(Lockstep::LogLevel::Debug, "初始化本局战斗相关系统:" + Lockstep::NameOf(typeid(system)));
        system.OnInit(frame);
    });
}

void DestroyCurSystems(Frame& frame) {
    // First the systems end their round, while the entities they may still need exist.
    ForRoundSystems(frame, [&](RoundSystem& system) { system.EndRound(frame); });
    for (const auto [entity, transform] : frame.Walk<Lockstep::Transform3D>()) frame.Destroy(entity);
    // Entities that only direct others have no Transform3D, and belong to the course all the same.
    for (const auto [entity, link] : frame.Walk<Lockstep::MapEntityLink>()) frame.Destroy(entity);
}

void StartCurGround(Frame& frame, Fight& fight) {
    FightRules::InitLevelConfig(frame, fight);
    InitCurSystems(frame);
    FightRules::InitStartGrounpDatas(frame, fight);
    FightRules::InitEndGrounpDatas(frame, fight);
    fight.PassCount = fight.LossCount = 0;
    // The AI players come last, when level, start groups and the counts of the round are in place.
    if (frame.RuntimeConfig().isNormal) FightRules::FillInAi(frame, fight);
}

void StartLevel(Frame& frame, Fight& fight) {
    const RuntimeConfig& config = frame.RuntimeConfig();
    // With MaxTime 90 this is 80, the moment at which CheckFinish announces the last ten seconds.
    // Without a time limit it is -10, which the clock never crosses.
    if (config.LevelType == LevelType::Integral) fight.tenRemainderProgressTime = config.MaxTime - TenSeconds;
    // Everybody shares the first place until somebody dies.
    if (config.LevelType == LevelType::Eliminate)
        for (const auto [entity, role] : frame.Walk<Role>()) RoleRules::TaskRank(frame, *role, 1);
}

void StartRace(Frame& frame, Fight& fight) {
    fight.tenProgressTime = frame.Global().gameTime + TenSeconds;
    frame.Signals.GameStart2Inprogress();
    for (const auto [entity, role] : frame.Walk<Role>())
        if (RoleRules::TakesPart(*role)) RoleRules::StartRace(*role);
    StartLevel(frame, fight);
    frame.Events.RaceStarted();
}

// While all teams have the same score, the round goes on beyond its time.
bool HasWinningTeam(const Frame& frame, const Fight& fight) {
    // A score of 2:2 gives false and 3:2 true. Without teams any_of calls nothing, so teams[0] is
    // not read.
    const auto teams = frame.Heap().Resolve(fight.teamScores);
    return std::any_of(teams.begin(), teams.end(),
                       [&](const TeamScoreData& team) { return team.score != teams[0].score; });
}

bool CheckFinish(Frame& frame, Fight& fight) {
    const RuntimeConfig& config = frame.RuntimeConfig();
    // A MaxTime of 0 means no time limit, as a MaxPassCount of 0 below means no limit of
    // finishers.
    const bool isTimeUp = config.MaxTime > 0 && fight.StateTime >= config.MaxTime;
    switch (config.LevelType) {
        case LevelType::Integral:
            if (Crossed(fight, fight.tenRemainderProgressTime))
                RoleRules::SendSpeechToAll(frame, SpeechType::TenSecondTimeRemainder_Integral);
            [[fallthrough]];
        case LevelType::Speed:
            return isTimeUp || (config.MaxPassCount != 0 && fight.PassCount >= config.MaxPassCount);
        case LevelType::Oppose:
            if (!isTimeUp) return false;
            if (HasWinningTeam(frame, fight)) return true;
            if (fight.lastStateTime < config.MaxTime)
                RoleRules::SendSpeechToAll(frame, SpeechType::BallFinals);
            // With MaxTime 120, a draw is announced in the tick that reaches 120, a goal after it
            // ends the round, and at 150 DecideDraw does.
            if (fight.StateTime < config.MaxTime + FightRules::NextGoalTime) return false;
            FightRules::DecideDraw(frame, fight);
            return true;
        case LevelType::Eliminate:
            return FightRules::IsDecided(frame, fight);
    }
    return false;
}

}  // namespace

void FightRules::Initialize(Fight& fight) {
    fight.CheckpointCount = fight.PassCount = 0;
}

void FightRules::Update(Frame& frame, Fight& fight) {
    // A predicted tick may be rolled back and run again, so states, speeches and the end of the
    // course wait for the verified one.
    if (frame.IsPredicted()) return;
    const RuntimeConfig& config = frame.RuntimeConfig();
    fight.lastStateTime = fight.StateTime;
    fight.StateTime += frame.DeltaTime();
    if (fight.State == EGameplayState::InProgress && Crossed(fight, TenSeconds))
        RoleRules::SendSpeechToAll(frame, SpeechType::GameTimeTenSecond);
    if (!config.isNormal) {
        // A test begins as soon as somebody is there, and has no end.
        if (fight.State != EGameplayState::None) SetState(frame, fight, EGameplayState::InProgress);
        return;
    }

    if (fight.State == EGameplayState::InProgress) {
        frame.Global().ProgressTime = fight.StateTime;
        UpdateLevel(frame, fight);
    } else if (fight.State == EGameplayState::Waiting && fight.StateTime >= config.WaitingTime) {
        SetState(frame, fight, EGameplayState::Start);
    } else if (fight.State == EGameplayState::Start && fight.StateTime >= config.StartTime) {
        SetState(frame, fight, EGameplayState::InProgress);
    }

    // Tested after the chain above, so UpdateLevel has ranked the characters before the race can
    // end.
    if (fight.State == EGameplayState::InProgress && CheckFinish(frame, fight)) {
        SetState(frame, fight, EGameplayState::Finished, true);
    } else if (fight.State == EGameplayState::Finished && fight.StateTime >= FinishedTime) {
        SetState(frame, fight, EGameplayState::None);
        DestroyCurSystems(frame);
    }
}

void FightRules::SetState(Frame& frame, Fight& fight, EGameplayState state, bool force) {
    if (state == fight.State && !force) return;
    const Varnis::EnumMember& name =
        *Varnis::TypeOf<EGameplayState>().MemberOf(static_cast<std::int64_t>(state));
    CallMemory<128> memory;
    std::pmr::string line(&memory);
    line.reserve(64);
    frame.Log(Lockstep::LogLevel::Debug, line.append("数据层状态转化-->").append(name.Name));
    // State and clock are set before the work below, which may read them; the event comes last,
    // when the new state is ready.
    fight.State = frame.Global().State = state;
    fight.StateTime = fight.lastStateTime = 0;
    if (state == EGameplayState::Waiting) StartCurGround(frame, fight);
    if (state == EGameplayState::InProgress) StartRace(frame, fight);
    if (state == EGameplayState::Finished) FinishRace(frame, fight);
    frame.Events.StateChange(state);
}

void FightRules::OnPlayerConnected(Frame& frame, Fight& fight) {
    // Later players find another state and do not open the round again.
    if (fight.State == EGameplayState::None) SetState(frame, fight, EGameplayState::Waiting);
}

}  // namespace Simulation
