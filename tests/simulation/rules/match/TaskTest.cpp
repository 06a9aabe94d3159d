#include "simulation/model/BattleAssets.schema.h"
#include "tests/simulation/rules/match/MatchFrame.h"

namespace Simulation::Testing {
namespace {

using Lockstep::EntityRef;
using Lockstep::Fixed;

template <class T>
GTC_Base Condition(const T& condition) {
    GTC_Base base;
    const int types = static_cast<int>(GTaskType::Score);
    for (int type = 1; type <= types && !base.template TryGet<T>(); ++type) base.Select(type);
    base.template As<T>() = condition;
    return base;
}

// A challenge for the first of three characters, 6 ticks into the race.
struct Challenge : MatchFrame {
    explicit Challenge(std::vector<GTC_Base> conditions) {
        Config().GameMode = GameMode::PersonalChallenge;
        Made->Enable<GTaskSystem>();
        Made->GetOrAddSingleton<GMainTask>();
        auto tasks = std::make_shared<GMainTaskConfig>();
        tasks->mainTasks = std::move(conditions);
        Runner.taskConfig.Id = Assets.Add(tasks, "tasks");
        Characters = Race(3);
        Tick(6);
    }
    Simulation::Role& Player() const { return Role(Characters[0]); }
    // The result of the task for the present state of the player.
    TaskResult Check() const { return GMainTaskRules::CheckMainTask(*Made, Made->GetSingleton<GMainTask>()); }
    std::vector<EntityRef> Characters;
};

TEST(Tasks, EachConditionFailsOrWins) {
    using RoleRules::TaskGoodsChange, RoleRules::TaskUseItem;
    struct Case {
        GTC_Base Condition;
        void (*Do)(Challenge& challenge);  // the result is undecided before this
        TaskResult Result;
    };
    const auto nothing = [](Challenge&) {};
    const auto late = [](Challenge& challenge) { challenge.Fight().StateTime = 60 + challenge->DeltaTime(); };
    // Before that time, it does not matter who is last.
    const auto underWay = [](Challenge& challenge) { challenge.Fight().StateTime = 30; };
    const auto farBehind = [](Challenge& challenge) {
        challenge.Fight().StateTime = 30;
        challenge->Get<Lockstep::Transform3D>(challenge.Characters[0]).Position.X = 40;
    };
    const Case cases[] = {
        {Condition(GTC_PassTime{.minTime = 60}), late, TaskResult::Fail},
        {Condition(GTC_Rank{.minRank = 2, .real = true}), underWay, TaskResult::Normal},
        {Condition(GTC_Rank{.minRank = 3, .real = true}), farBehind, TaskResult::Normal},
        {Condition(GTC_Rank{.minRank = 2, .real = true}), farBehind, TaskResult::Fail},
        {Condition(GTC_Rank{.minRank = 2}), nothing, TaskResult::Normal},
        {Condition(GTC_DieCount{.minCount = 2}),
         [](Challenge& challenge) {
             for (int i = 0; i < 3; ++i) RoleRules::TaskRoleDie(*challenge, challenge.Player());
         },
         TaskResult::Fail},
        {Condition(GTC_HitDownCount{.minCount = 0}),
         [](Challenge& challenge) { RoleRules::TaskHitDownCount(*challenge, challenge.Player()); },
         TaskResult::Fail},
        {Condition(GTC_LiveTime{.minTime = 60}), late, TaskResult::Win},
        {Condition(GTC_UseItem{.itemType = GTaskItemType::Trampoline, .minCount = 2}),
         [](Challenge& challenge) {
             TaskUseItem(*challenge, challenge.Player(), GTaskItemType::AccelerationBands);
             TaskUseItem(*challenge, challenge.Player(), GTaskItemType::Trampoline);
             EXPECT_EQ(challenge.Check(), TaskResult::Normal);
             TaskUseItem(*challenge, challenge.Player(), GTaskItemType::Trampoline);
         },
         TaskResult::Win},
        {Condition(GTC_Goods{.goodsId = 7, .minCount = 3}),
         [](Challenge& challenge) { TaskGoodsChange(*challenge, challenge.Player(), 7, 3); },
         TaskResult::Win},
        {Condition(GTC_Score{.minScore = 10}),
         [](Challenge& challenge) { RoleRules::TaskScoreChange(*challenge, challenge.Player(), 10); },
         TaskResult::Win},
    };
    for (const Case& one : cases) {
        SCOPED_TRACE(one.Condition.Field());
        Challenge challenge({one.Condition});
        if (one.Do != +nothing) EXPECT_EQ(challenge.Check(), TaskResult::Normal);
        one.Do(challenge);
        EXPECT_EQ(challenge.Check(), one.Result);
    }
}

TEST(Tasks, TheLastOfSeveralConditionsDecides) {
    const GTC_Base won = Condition(GTC_Score{}), open = Condition(GTC_PassTime{.minTime = 60}),
                   failed = Condition(GTC_HitDownCount{.minCount = -1});
    EXPECT_EQ(Challenge({won, open}).Check(), TaskResult::Normal);
    Challenge both({open, Condition(GTC_Score{.minScore = 1})});
    both.Player().task.score = 1;
    EXPECT_EQ(both.Check(), TaskResult::Win);
    EXPECT_EQ(Challenge({won, failed}).Check(), TaskResult::Fail);
}

TEST(Tasks, ADecisionEndsTheRound) {
    Challenge challenge({Condition(GTC_Goods{.goodsId = 1, .minCount = 1})});
    RoleRules::TaskGoodsChange(*challenge, challenge.Player(), 1, 1);
    challenge.Tick(10);
    EXPECT_EQ(challenge.Fight().State, EGameplayState::Finished);
    EXPECT_TRUE(RoleRules::Is(challenge.Player(), RoleRules::IsWin));
    EXPECT_FALSE(challenge.Global().GetPlayerResult(*challenge, 102));
}

}  // namespace
}  // namespace Simulation::Testing
