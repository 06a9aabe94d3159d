/*
 * Checks how coroutines run as step routines: when each step comes, who waits for whom, and what
 * ends them. The log is the common record: steps write their names, Local writes when a routine's
 * variables go, waiters write when their wait ends, and the error handler writes what was thrown.
 * The owner runs the first step within Start, and the later ones run inside a step of the loop.
 * Step empties the log first and so returns what one frame added, while tests of Start and Stop
 * look at the log directly.
 */
#include <gtest/gtest.h>
#include <memory>
#include <optional>
#include <stdexcept>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/RoutineOwner.h"
#include "platform/engine/StepRoutine.h"
#include "tests/platform/engine/RecordingWaiter.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// Writes "-name" when the variables of a routine are destroyed.
struct Local {
    Names& log;
    std::string name;
    ~Local() { log.push_back("-" + name); }
};

class StepRoutineTest : public testing::Test {
protected:
    StepRoutineTest() {
        // Errors that leave a routine arrive here and not at the caller of Step, so the log shows
        // where they fall among the other entries.
        loop->MainThread()->SetErrorHandler([this](std::exception_ptr error) {
            try {
                std::rethrow_exception(error);
            } catch (const std::exception& exception) {
                log.push_back(exception.what());
            }
        });
    }

    // Logs each step, then waits for the next frame.
    StepRoutine Steps(std::string name, int count) {
        // Lives in the coroutine's frame, so its entry comes when the routine runs to its end and
        // also when it is destroyed while suspended.
        const Local local{log, name};
        for (int i = 1; i <= count; ++i) {
            log.push_back(name + std::to_string(i));
            co_yield nullptr;
        }
    }

    // Calls `during` after this number of frames.
    StepRoutine Calling(std::string name, int frames, std::function<void()> during) {
        const Local local{log, name};
        for (int i = 0; i < frames; ++i) co_yield nullptr;
        // May destroy the loop or the owner while this step still runs. The next line uses name
        // and log, so the coroutine's frame has to last until the step yields.
        during();
        log.push_back(name);
        co_yield EndOfFrame();
        log.push_back(name + " too far");
    }

    StepRoutine Outer(StepRoutine inner) {
        const Local local{log, "outer"};
        co_yield inner;
        log.push_back("outer goes on");
    }

    Names Step() {
        log.clear();
        loop->Step(10ms);
        return log;
    }

    // Declared first and so destroyed last: routines that go with the owner or the loop still
    // write into it.
    Names log;
    std::unique_ptr<FrameLoop> loop = std::make_unique<FrameLoop>();
    std::unique_ptr<RoutineOwner> owner = std::make_unique<RoutineOwner>(*loop);
};

TEST_F(StepRoutineTest, TheFirstStepRunsAtOnceAndEachYieldSaysWhenTheNextOneRuns) {
    std::string place;
    const Varnis::Subscription update = loop->On(Phase::Update, [&] { place = "update"; });
    const Varnis::Subscription end = loop->On(Phase::EndOfFrame, [&] { place = "end"; });
    const auto note = [&] { log.push_back(std::to_string(loop->FrameNumber()) + place); };
    // The coroutine keeps only a reference to note, which works because the named lambda above
    // outlives the routine.
    const auto run = [](const auto& note) -> StepRoutine {
        note();
        co_yield nullptr;
        note();
        co_yield std::string("an object that says nothing");
        note();
        co_yield EndOfFrame();
        note();
        co_yield Seconds(0.03f);
        note();
        co_yield StepRoutine();
        note();
    };
    const StepRoutine routine = owner->Start(run(note));
    for (int i = 0; i < 7; ++i) loop->Step(10ms);
    // Null, an object that is no instruction, and an empty routine each cost one frame. The wait
    // of 0.03 seconds begins at the end of frame 2, at 20 ms, and so ends at 50 ms, in the update
    // of frame 5.
    EXPECT_EQ(log, (Names{"0", "1update", "2update", "2end", "5update", "6update"}));
    EXPECT_TRUE(routine.HasEnded());
}

TEST_F(StepRoutineTest, AYieldedRoutineRunsToItsEndBeforeTheOtherGoesOn) {
    owner->Start(Outer(Steps("a", 2)));
    EXPECT_EQ(log, (Names{"a1"}));
    EXPECT_EQ(Step(), (Names{"a2"}));
    // The end of the inner routine and the next step of the outer one share a frame, so waiting
    // for a routine adds no frame of its own.
    EXPECT_EQ(Step(), (Names{"-a", "outer goes on", "-outer"}));

    // A routine without a wait takes no frame.
    log.clear();
    owner->Start(Outer(Steps("b", 0)));
    EXPECT_EQ(log, (Names{"-b", "outer goes on", "-outer"}));
}

TEST_F(StepRoutineTest, SeveralMayWaitForARunningRoutine) {
    const StepRoutine running = owner->Start(Steps("a", 1));
    RecordingWaiter first(log, "first"), third(log, "third"), late(log, "late");
    loop->Wait(running, first);
    owner->Start(Outer(running));
    loop->Wait(running, third);
    // All go on in the order in which they began to wait, routines and other waiters alike; outer
    // even runs to its end before third has its turn.
    EXPECT_EQ(Step(), (Names{"-a", "first", "outer goes on", "-outer", "third"}));
    // The routine has already ended, yet the wait is accepted and ends in the next frame.
    loop->Wait(running, late);
    EXPECT_EQ(Step(), (Names{"late"}));
}

TEST_F(StepRoutineTest, StoppingDestroysTheRoutineAndReleasesThoseWhoWait) {
    StepRoutine running = owner->Start(Steps("a", 9));
    owner->Start(Outer(running));
    RecordingWaiter later(log, "later");
    loop->Wait(nullptr, later);
    log.clear();
    running.Stop();
    EXPECT_TRUE(running.HasEnded());
    // Stop destroys the variables at once, but whoever waits goes on in the next frame and not
    // inside Stop.
    EXPECT_EQ(log, (Names{"-a"}));
    EXPECT_EQ(Step(), (Names{"outer goes on", "-outer", "later"}));
}

TEST_F(StepRoutineTest, StoppingTheOuterRoutineStopsOnlyAnInnerOneOfItsOwn) {
    StepRoutine outer = owner->Start(Outer(Steps("own", 9)));
    outer.Stop();
    // The inner routine was started by the outer one's yield and belongs to it, so it goes too,
    // and before the outer one's variables.
    EXPECT_EQ(log, (Names{"own1", "-own", "-outer"}));

    StepRoutine other = owner->Start(Steps("other", 9));
    // This inner routine was started by itself beforehand; the outer one merely waits for it, so
    // it takes its second step as if nothing had happened.
    outer = owner->Start(Outer(other));
    log.clear();
    outer.Stop();
    EXPECT_EQ(log, (Names{"-outer"}));
    EXPECT_EQ(Step(), (Names{"other2"}));
}

TEST_F(StepRoutineTest, AnErrorEndsTheRoutineAndIsReported) {
    const auto fail = [](std::shared_ptr<WaitInstruction> before) -> StepRoutine {
        co_yield before;
        throw std::runtime_error("step");
    };
    const StepRoutine failing = owner->Start(fail(nullptr));
    owner->Start(Outer(failing));
    // An error counts as an end for those who wait: it is reported first, then outer goes on
    // without seeing it.
    EXPECT_EQ(Step(), (Names{"step", "outer goes on", "-outer"}));
    EXPECT_TRUE(failing.HasEnded());

    // An error in a predicate is thrown where the routine waits.
    owner->Start(fail(Until([]() -> bool { throw std::runtime_error("predicate"); })));
    // "step" is missing because the error came out of the co_yield, so the line after it never
    // ran.
    EXPECT_EQ(Step(), (Names{"predicate"}));
}

TEST_F(StepRoutineTest, RoutinesEndWithTheirOwner) {
    owner->Start(Steps("a", 9));
    const StepRoutine b = owner->Start(Steps("b", 9));
    log.clear();
    owner->SetActive(false);
    EXPECT_EQ(log, (Names{"-a", "-b"}));
    // An inactive owner does not run even the first step; the routine comes back already ended.
    EXPECT_TRUE(owner->Start(Steps("inactive", 1)).HasEnded());
    owner->SetActive(true);
    // Activating the owner again revives nothing, and a routine that has ended cannot be started a
    // second time.
    EXPECT_TRUE(owner->Start(b).HasEnded());
    EXPECT_EQ(Step(), Names());

    owner->Start(Steps("c", 9));
    log.clear();
    owner = nullptr;
    EXPECT_EQ(log, (Names{"-c"}));
    EXPECT_EQ(Step(), Names());
}

// Whatever a step destroys, the step itself finishes and keeps its variables. Nothing runs after it.
TEST_F(StepRoutineTest, AStepMayEndItselfAndAllAroundIt) {
    // The cases reach the routine through this variable, so it has to be set before Start, which
    // may already run the case.
    StepRoutine self;
    const std::pair<const char*, std::function<void()>> cases[] = {
        {"itself", [&] { self.Stop(); }},
        {"its owner's routines", [&] { owner->StopAll(); }},
        {"its owner", [&] { owner = nullptr; }},
        {"the loop", [&] { loop = nullptr; }},
        {"the loop and its owner", [&] { loop = nullptr, owner = nullptr; }},
    };
    for (const auto& [name, end] : cases) {
        // With 0 the case strikes inside Start, with 1 inside a step of the loop.
        for (const int frames : {0, 1}) {
            for (const bool isInner : {false, true}) {
                loop = std::make_unique<FrameLoop>();
                owner = std::make_unique<RoutineOwner>(*loop);
                log.clear();
                self = Calling("routine", frames, end);
                owner->Start(isInner ? Outer(self) : self);
                // The second step gives an outer routine the chance to go on, and would expose a
                // routine that ran too far.
                for (int i = 0; i < 2 && loop != nullptr; ++i) loop->Step(10ms);
                Names expected = {"routine", "-routine"};
                // Stopping the inner routine alone releases the outer one; in the other cases both
                // are destroyed. The comparison needs a std::string, as two char pointers would
                // compare addresses.
                if (isInner && name == std::string("itself")) expected.push_back("outer goes on");
                if (isInner) expected.push_back("-outer");
                EXPECT_EQ(log, expected) << name << " after " << frames << (isInner ? ", inner" : "");
                EXPECT_TRUE(self.HasEnded());
            }
        }
    }
}

TEST_F(StepRoutineTest, DestroyingTheLoopDestroysSuspendedRoutines) {
    const StepRoutine kept = owner->Start(Steps("a", 9));
    owner->Start(Outer(kept));
    owner->Start(Outer(Steps("b", 9)));
    log.clear();
    loop = nullptr;
    // The order in which the loop destroys its routines is left open, so only the set of entries
    // is compared.
    std::sort(log.begin(), log.end());
    EXPECT_EQ(log, (Names{"-a", "-b", "-outer", "-outer"}));
    // The owner outlives its loop here and must still answer: it returns an ended routine.
    EXPECT_TRUE(owner->Start(Steps("late", 1)).HasEnded());
}

TEST_F(StepRoutineTest, ARoutineCanBeDrivenByHand) {
    const auto count = []() -> StepRoutineOf<int> {
        co_yield Seconds(1);
        co_yield 5;
    };
    StepRoutineOf<int> routine = count();
    EXPECT_TRUE(routine.Advance());
    // Nobody waits in this case: the instruction is merely handed to the caller, who may advance
    // at once.
    EXPECT_NE(std::get<std::shared_ptr<WaitInstruction>>(routine.Current()), nullptr);
    EXPECT_TRUE(routine.Advance());
    EXPECT_FALSE(routine.Advance());
    // The last value stays readable after the routine has ended.
    EXPECT_EQ(std::any_cast<int>(std::get<std::any>(routine.Current())), 5);

    StepRoutine failing = []() -> StepRoutine {
        throw std::runtime_error("step");
        // Never reached, but without a co_yield the lambda would be no coroutine and would throw
        // when called, not at the first Advance.
        co_yield nullptr;
    }();
    EXPECT_THROW(failing.Advance(), std::runtime_error);
    EXPECT_FALSE(failing.Advance());
}

}  // namespace
}  // namespace Engine
