/*
 * Runs action scripts inside a simulated obstacle course and judges them by what they leave
 * behind: heights, places, switched colliders and entities that are gone. The first tests load
 * maps that bring their own scripts and let seconds pass with Run(). The SmallScripts tests build
 * single scripts by hand and start them by time, by contact callbacks or by
 * ActionCallback_Refresh. There the order matters: the script is added, OnInit prepares it,
 * something starts it, and only then can HasRun() see a result.
 */
#include <gtest/gtest.h>

#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/MatchFlow.schema.h"
#include "simulation/obstacles/actions/ActionSystem.h"
#include "tests/simulation/obstacles/ObstacleCourse.h"

namespace Simulation::Testing {
namespace {

using Lockstep::Collider3D;

// --- The maps ---

TEST(ActionScripts, ALiftTakesWhoeverCallsItToTheBalcony) {
    ObstacleCourse course("CalledLift");
    const EntityRef lift = course.Find("Lift");
    course.Run(1);
    EXPECT_EQ(course.Y(lift), 0);
    // The lift stayed at 0 for a second with nobody there, so the rise can only come from this
    // character. Four seconds later it has been carried above 2.8, and after four more the lift is
    // back down.
    const EntityRef character = course.Add(At(0, 0.3, 0));
    course.Run(4);
    EXPECT_GT(course.Y(character), 2.8);
    course.Run(4);
    EXPECT_NEAR(course.Y(lift), 0, 0.05);
}

TEST(ActionScripts, ASweeperRestsWhileSomebodyStandsOnTheBrake) {
    ObstacleCourse course("Brake");
    Lockstep::FixedQuaternion& rotation = course.TransformOf(course.Find("Sweeper")).Rotation;
    // Each call runs one tick itself and compares the rotation around it, so the loop of 120 calls
    // below also lets 120 ticks pass.
    const auto turns = [&] {
        const Lockstep::FixedQuaternion before = rotation;
        course.Tick();
        return rotation != before;
    };
    course.Run(0.7);
    EXPECT_TRUE(turns());
    const EntityRef character = course.Add(At(0, 0, -8));
    course.Run(0.2);
    for (int i = 0; i < 120; ++i) ASSERT_FALSE(turns()) << i;
    // The brake holds for up to half a second after the character has left it.
    course.PositionOf(character).X = 5;
    course.Run(0.4);
    EXPECT_FALSE(turns());
    course.Run(0.7);
    EXPECT_TRUE(turns());
}

TEST(ActionScripts, ABridgeComesAndGoes) {
    ObstacleCourse course("BlinkingBridge");
    const EntityRef first = course.Add(At(0, 0, 0));
    // The first character still stands at 2.8 seconds and has fallen by 3.6. The second one
    // arrives at 4.7 seconds, when the bridge must be back, stands until at least 7.2 and has
    // fallen by 8.2, which shows that the cycle repeats.
    course.Run(2.8);
    EXPECT_NEAR(course.Y(first), 0, 0.1);
    course.Run(0.8);
    EXPECT_LT(course.Y(first), -1);
    course.Run(1.1);
    const EntityRef second = course.Add(At(0, 0, 0));
    course.Run(2.5);
    EXPECT_NEAR(course.Y(second), 0, 0.1);
    course.Run(1);
    EXPECT_LT(course.Y(second), -1);
}

TEST(ActionScripts, ATrapLetsItsBouldersGoOnWhoeverRunsIntoIt) {
    ObstacleCourse course("Trap");
    const EntityRef boulders[] = {course.Find("First"), course.Find("Second")}, wedge = course.Find("Wedge");
    // Nobody has entered yet, so both boulders must still be exactly at their places after two
    // seconds. Otherwise the hit counted below could come from boulders that roll without being
    // called.
    course.Run(2);
    EXPECT_EQ(course.Z(boulders[0]), -8);
    EXPECT_EQ(course.Z(boulders[1]), -11);
    course.Add(At(0, 0, 3), 0);
    course.Steer(0, 0, -1);
    EXPECT_GT(course.RunAndCount<EventPlayerHitDown>(5), 0);
    EXPECT_FALSE(course->Exists(wedge));
    for (const EntityRef boulder : boulders) EXPECT_GT(course.Z(boulder), -6);
}

TEST(ActionScripts, TheDrawOpensOneGateOrTwo) {
    ObstacleCourse course("Gates");
    const EntityRef gates[] = {course.Find("Left"), course.Find("Middle"), course.Find("Right")};
    // Names the gates that are gone, in the fixed order L, M, R. A pair is therefore always
    // written the same way, and "LM" and "ML" can't count as two draws.
    const auto open = [&] {
        std::string names;
        for (int i = 0; i < 3; ++i)
            if (!course->Exists(gates[i])) names += "LMR"[i];
        return names;
    };
    std::vector<std::uint8_t> start;
    course->Snapshot(start);
    std::set<std::string> draws;
    for (int seed = 1; seed <= 40; ++seed) {
        course->Load(start);
        // The seed has to be set after Load, which puts back the whole frame of the snapshot. Set
        // before it, the seed would be lost and the rounds could repeat the same draw.
        course->Random() = Lockstep::FixedRandom::FromSeed(seed);
        course.Run(6.3);
        ASSERT_EQ(open(), "");
        course.Run(0.4);
        draws.insert(open());
    }
    // All three single gates and all three pairs must turn up within 40 seeds, and nothing else:
    // neither no gate nor all three.
    EXPECT_EQ(draws, (std::set<std::string>{"L", "M", "R", "LM", "LR", "MR"}));
}

TEST(ActionScripts, ATiredPadThrowsOnlyOnce) {
    ObstacleCourse course("TiredPad");
    const EntityRef character = course.Add(At(0, 1, 0));
    // Begins with the present height, so the result is never below the place where the character
    // was put. From a start at 1, the first throw has to pass 1.5, and the second try may not
    // reach 1.2.
    const auto highest = [&](double seconds) {
        float height = course.Y(character);
        for (int i = 0; i < seconds * course.Ticks; ++i) {
            course.Tick();
            height = std::max(height, course.Y(character));
        }
        return height;
    };
    EXPECT_GT(highest(1), 1.5);
    course.Run(3);
    EXPECT_FALSE(course->Has<bounce>(course.Find("Pad")));
    course.PositionOf(character) = At(0, 1, 0);
    EXPECT_LT(highest(1), 1.2);
}

TEST(ActionScripts, TheFerryOfTheMeadowComesWhenSomebodyWaits) {
    ObstacleCourse course("Meadow", 30, "Meadow");
    const EntityRef ferry = course.Find("Ferry");
    const EntityRef character = course.Add(At(4, 0, 14), 0);
    course.Run(2);
    // Somebody at z = 14 is still too far away to call the ferry, so it must not have moved from
    // 20.
    EXPECT_EQ(course.Z(ferry), 20);
    course.Steer(0, 0, 1);
    while (course.Z(character) < 16.5) course.Tick();
    course.Steer(0, 0, 1, true);
    while (course.Z(character) < 20) course.Tick();
    course.Steer(0, 0, 0);
    course.Run(2);
    // Steering ended once the character had reached z = 20, so the rest of the way to beyond 24 is
    // the ferry's doing. Six seconds later the ferry is back at its start.
    EXPECT_GT(course.Z(character), 24);
    EXPECT_NEAR(course.Y(character), 0, 0.1);
    course.Run(6);
    EXPECT_NEAR(course.Z(ferry), 20, 0.05);
}

TEST(ActionScripts, GoOnFromASnapshot) {
    ObstacleCourse course("BlinkingBridge"), other("BlinkingBridge");
    // The other course runs further on purpose: its scripts are in a different state, and Load
    // must replace all of it, or the checksums part.
    other.Run(4);
    course.Run(2);
    std::vector<std::uint8_t> snapshot;
    course->Snapshot(snapshot);
    other->Load(snapshot);
    // Taken after Load, so the reference belongs to the state that was loaded.
    const auto& bridge = other->Get<Collider3D>(other.Find("Bridge"));
    int changes = 0;
    for (int i = 0; i < 300; ++i) {
        const bool wasThere = !bridge.IsDisabled;
        course.Tick();
        other.Tick();
        ASSERT_EQ(course->Checksum(), other->Checksum()) << i;
        // Counts a change in either direction: there before and disabled now, or away before and
        // enabled now. The four changes prove that the equal checksums come from scripts at work,
        // not from two courses in which nothing happens.
        changes += wasThere == bridge.IsDisabled;
    }
    EXPECT_EQ(changes, 4);
}

TEST(ActionScripts, SleepBetweenTwoRounds) {
    ObstacleCourse course("BlinkingBridge");
    const auto& bridge = course->Get<Collider3D>(course.Find("Bridge"));
    // Six seconds are far more than the bridge needs to vanish for the first time. Once the round
    // is in progress, it goes after its usual three seconds, so the waiting time did not count.
    course->Global().State = EGameplayState::None;
    course.Run(6);
    EXPECT_FALSE(bridge.IsDisabled);
    course->Global().State = EGameplayState::InProgress;
    course.Run(3.1);
    EXPECT_TRUE(bridge.IsDisabled);
}

// --- Small scripts on a map without other scripts ---

// Each script switches a collider off when it runs.
class SmallScripts : public testing::Test {
protected:
    // Without a target, the step acts on the entity that owns the script, which is why tests can
    // ask HasRun(owner).
    static ActionType Switch(ActionBool isEnable, EntityRef target = {}) {
        ActionType step;
        step.Physic_Collider() = {.isEnable = isEnable, .entityData = {.entity = target}};
        return step;
    }
    // An empty list becomes an empty handle without touching the heap, so the tests also cover
    // scripts whose lists were never allocated.
    template <class T>
    Lockstep::ListHandle<T> ListOf(std::initializer_list<T> items) {
        if (items.size() == 0) return {};
        const Lockstep::ListHandle<T> list = Course->Heap().AllocateList<T>();
        for (const T& item : items) Course->Heap().Resolve(list).Add(item);
        return list;
    }
    EntityRef AddTarget() {
        const EntityRef entity = Course->Create();
        Course->Add(entity, Collider3D{});
        return entity;
    }
    // The owner gets a collider of its own, so it can serve as the default target. OnInit receives
    // the whole frame, not just the new script, so steps that switch something at the start do so
    // again with each script added.
    EntityRef AddScript(const ActionTripType& start, std::initializer_list<ActionType> steps) {
        const EntityRef owner = AddTarget();
        ActionCtrlComponent script;
        script.tripType = start;
        script.type.Normal().actions = ListOf(steps);
        Course->Add(owner, script);
        ActionSystem().OnInit(*Course);
        return owner;
    }
    // Reports a run and takes back its trace in one go, so each run is seen once and the next one
    // can show again. Where a test only wants the collider enabled again, it calls this and
    // ignores the result.
    bool HasRun(EntityRef target) {
        Collider3D& collider = Course->Get<Collider3D>(target);
        return std::exchange(collider.IsDisabled, false);
    }
    ObstacleCourse Course{"Goods"};
};

TEST_F(SmallScripts, StartOnceAfterTheirDelay) {
    // Delay 0 runs in the first tick and a negative delay never. For 1.5 seconds, a tick of 1/30
    // is 2184 in raw fixed-point steps: 45 ticks give 98280, just below the 98304 of 1.5, so the
    // script runs in tick 46.
    for (const float delay : {0.0f, 1.5f, -1.0f}) {
        ActionTripType start;
        start.Game_Start().delay = Fixed::FromFloat(delay);
        const EntityRef owner = AddScript(start, {Switch(ActionBool::False)});
        std::vector<int> runs;
        for (int tick = 1; tick <= 100; ++tick) {
            Course.Tick();
            if (HasRun(owner)) runs.push_back(tick);
        }
        // 45 ticks are a little shorter than 1.5 seconds.
        const std::vector<int> expected = delay < 0    ? std::vector<int>{}
                                          : delay == 0 ? std::vector<int>{1}
                                                       : std::vector<int>{46};
        EXPECT_EQ(runs, expected) << delay;
    }
}

TEST_F(SmallScripts, RestAfterSomebodyStartedThem) {
    const EntityRef one = Course.Add(At(5, 0, 5)), two = Course.Add(At(-5, 0, 5));
    const auto touched = [&](ActionTrip_TriggerType type, float cd, EntityRef other = {}) {
        ActionTripType start;
        start.TriggerEnter() = {.type = type, .otherEntity = other, .cd = Fixed::FromFloat(cd)};
        return start;
    };
    const auto hit = [&](float cd) {
        ActionTripType start;
        start.Collider().cd = Fixed::FromFloat(cd);
        return start;
    };
    using enum ActionTrip_TriggerType;
    // A cd of 1 second blocks the second character in tick 1 but not in tick 40; a cd of 2
    // outlasts the 60 ticks. If only the second character counts, the touch in tick 0 neither runs
    // the script nor starts its rest, so 1 and 40 remain. Stay with 0.5 seconds comes every 16
    // ticks, since 15 ticks fall just short of it. Nothing here leaves the area, so Exit never
    // runs.
    const struct {
        ActionTripType Start;
        std::vector<int> Runs;
    } cases[] = {
        {touched(Enter, 0), {0, 1, 40}},
        {touched(Enter, 1), {0, 40}},
        {touched(Enter, 2), {0}},
        {touched(Enter, 1, two), {1, 40}},
        {touched(Stay, 0.5), {0, 16, 32, 48}},
        {touched(Exit, 0), {}},
        {hit(0), {0, 1, 40}},
        {hit(1), {0, 40}},
    };
    for (const auto& [start, expected] : cases) {
        const EntityRef owner = AddScript(start, {Switch(ActionBool::False)});
        const Lockstep::Hit3D area{.Entity = owner, .StaticCollider = -1, .IsTrigger = 1};
        std::vector<int> runs;
        // The first character touches the area at once, the second one a tick later, and again in tick 40.
        for (int tick = 0; tick < 60; ++tick) {
            if (tick == 0) {
                Course->Signals.CharacterTriggerEnterCallback(one, area);
                Course->BuiltIn().OnCollisionEnter3D({.Entity = one, .Other = owner, .StaticCollider = -1});
            }
            if (tick == 1 || tick == 40) {
                Course->BuiltIn().OnTriggerEnter3D({two, owner, -1, 0});
                Course->BuiltIn().OnCollisionEnter3D({.Entity = two, .Other = owner, .StaticCollider = -1});
            }
            // Both characters report in every tick that they are still inside. Scripts that wait
            // for Enter or for a collision must ignore this, or they would run in many more ticks
            // than expected.
            Course->Signals.CharacterTriggerCallback(one, area);
            Course->BuiltIn().OnTrigger3D({two, owner, -1, 0});
            // Asked before the tick, because a callback runs the script at once and not during the
            // next tick.
            if (HasRun(owner)) runs.push_back(tick);
            Course.Tick();
        }
        EXPECT_EQ(runs, expected) << &start - &cases[0].Start;
        Course->Destroy(owner);
    }
}

TEST_F(SmallScripts, RunTheirStepsFromTheLastToTheFirst) {
    ActionTripType start;
    start.Game_Start();
    const EntityRef target = AddTarget();
    // Both steps act on the same target, so the one that runs last decides. From the last to the
    // first, the collider is switched on and then off, and HasRun sees it; in list order it would
    // end up on.
    AddScript(start, {Switch(ActionBool::False, target), Switch(ActionBool::True, target)});
    Course.Tick();
    EXPECT_TRUE(HasRun(target));
}

TEST_F(SmallScripts, SwitchTheirTargetsAtTheStart) {
    const EntityRef target = AddTarget(), owner = AddTarget();
    ActionType step = Switch(ActionBool::None, target);
    step.Physic_Collider().startEnable = ActionBool::False;
    step.Physic_Collider().isTrigger = ActionBool::True;
    // This entity carries only a list of steps and nothing that would start them, so what happens
    // to the target here comes from OnInit alone.
    Course->Add(owner, ActionComponent{ListOf({step})});
    const Collider3D& collider = Course->Get<Collider3D>(target);
    ActionSystem().OnInit(*Course);
    EXPECT_TRUE(collider.IsDisabled && !collider.IsTrigger);

    // At the start, the step only switched the collider off. When it runs, it also makes it a trigger.
    HasRun(target);
    ActionTripType start;
    start.Game_Start().delay = 1;
    const EntityRef script = AddScript(start, {step});
    // AddScript has called OnInit, which switched the target off again. Without this reset, the
    // last check could not tell whether the run itself switches it off. No tick passes, so the
    // delay of 1 can't start the script before Refresh does.
    HasRun(target);
    Course->Signals.ActionCallback_Refresh(script);
    EXPECT_TRUE(collider.IsDisabled && collider.IsTrigger);
}

TEST_F(SmallScripts, DestroyWholeGroupsButOnce) {
    const EntityRef first = AddTarget(), second = AddTarget(), gone = AddTarget();
    const EntityRef group = AddTarget();
    // The entity in the middle is destroyed before the script runs. A dead entry must neither stop
    // the walk through the group before "second" nor count as destroyed.
    Course->Add(group, EntityGroup{.entityList = ListOf({first, gone, second})});
    Course->Destroy(gone);
    ActionType step;
    step.Destroy() = {.delay = Fixed::FromFloat(0.1f), .entityData = {.entity = group}};
    ActionTripType start;
    start.TriggerEnter();
    const EntityRef owner = AddScript(start, {step, ActionType()});
    EXPECT_EQ(Course.Lines.size(), 1u);

    // Ten ticks leave room for the delay of 0.1 seconds in each round. Over three rounds only the
    // two living members may raise an event, once each, while the group itself stays. The later
    // runs must not write another line either.
    int destroyed = 0;
    for (int i = 0; i < 3; ++i) {
        Course->Signals.ActionCallback_Refresh(owner);
        for (int tick = 0; tick < 10; ++tick) {
            Course.Tick();
            destroyed += Course.Raised<EventItemDestroyEvent>();
        }
        EXPECT_FALSE(Course->Exists(first) || Course->Exists(second));
        EXPECT_TRUE(Course->Exists(group));
    }
    EXPECT_EQ(destroyed, 2);
    EXPECT_EQ(Course.Lines.size(), 1u);
}

TEST_F(SmallScripts, DestroyAlsoAfterTheirTimelineHasEnded) {
    const EntityRef owner = AddScript({}, {});
    ActionType step;
    step.Destroy().delay = 1;
    ActionCtrl_TimeDelay& delay = Course->Get<ActionCtrlComponent>(owner).type.Time_Delay();
    delay.sequence = ListOf<TimeDelayOne>({{.actions = ListOf({step})}});
    // AddScript prepared the script as a normal one. Its type is changed to a timeline afterwards,
    // so OnInit has to run again before Refresh.
    ActionSystem().OnInit(*Course);
    Course->Signals.ActionCallback_Refresh(owner);
    Course.Run(0.9);
    // The timeline has a single part without a time and is over long before the delay of 1 second.
    // The pending destruction must not depend on it: the owner still exists at 0.9 seconds and is
    // gone at 1.1.
    EXPECT_FALSE(delay.isAwake);
    EXPECT_TRUE(Course->Exists(owner));
    Course.Run(0.2);
    EXPECT_FALSE(Course->Exists(owner));
}

// A random script that always draws again, and a timeline that is started again before its end.
TEST_F(SmallScripts, LeaveNothingInTheFrame) {
    // All entities are added before references to their components are taken, so no component is
    // added while those references are in use.
    const EntityRef lots = AddScript({}, {}), timeline = AddScript({}, {}), target = AddTarget();
    ActionCtrl_Random& random = Course->Get<ActionCtrlComponent>(lots).type.Random();
    // Asks for more draws than the two entries offer, one of which is empty. The target must still
    // be switched off at each Refresh, in all 200 ticks.
    random.number = 5;
    random.sequence = ListOf<ActionCtrlRandomOne>(
        {{ListOf({Switch(ActionBool::False, target)})}, {ListOf<ActionType>({})}});
    ActionCtrl_TimeDelay& delay = Course->Get<ActionCtrlComponent>(timeline).type.Time_Delay();
    delay.sequence = ListOf<TimeDelayOne>(
        {{.actions = ListOf({Switch(ActionBool::False)}), .time = 1}, {.actions = ListOf<ActionType>({})}});
    ActionSystem().OnInit(*Course);
    std::size_t size = 0;
    for (int tick = 0; tick < 200; ++tick) {
        Course->Signals.ActionCallback_Refresh(lots);
        // Starts the timeline in ticks 0, 20, 40, 60 and 80. The gaps are shorter than its time of
        // 1 second, so each start must drop the wait of the one before. Only the last one gets
        // through, in tick 110; a wait that lived on would show up as an earlier run.
        if (tick % 20 == 0 && tick < 100) Course->Signals.ActionCallback_Refresh(timeline);
        EXPECT_TRUE(HasRun(target));
        Course.Tick();
        EXPECT_EQ(HasRun(timeline), tick == 110) << tick;
        // The icicle of the map has gone by now, so the size no longer changes.
        if (tick == 120) size = Course->Heap().Bytes().size();
    }
    // The random script goes on running in every tick after the size was noted, so even one list
    // left behind per run would have made the heap grow by now.
    EXPECT_EQ(Course->Heap().Bytes().size(), size);
}

}  // namespace
}  // namespace Simulation::Testing
