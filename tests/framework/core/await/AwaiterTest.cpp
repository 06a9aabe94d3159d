/*
 * Checks how coroutines wait for the frame loop, for step routines, for processes and for awaiters
 * that are completed by hand. Nothing advances by itself: a test starts a Task, which runs to its
 * first wait, and then calls Frame until the wait should be over. The helper coroutines leave
 * their trace in a shared log or in the value of their Task. The tests of AwaiterThreads also
 * begin waits away from the main thread and expect them to go on there.
 */
#include <chrono>
#include <future>
#include <gtest/gtest.h>
#include <string>
#include <thread>

#include "framework/core/await/Awaiter.h"
#include "framework/core/await/AwaiterManager.h"
#include "framework/core/await/Extensions.h"

using namespace Global::Common::CoroutineAwaiter;
using namespace std::chrono_literals;
using Varnis::Task;

namespace {

class AwaiterTest : public testing::Test {
protected:
    // Game time moves by the given step, not by the clock, so the tests can count on it: a delay
    // of 0.05 s is open after two frames (0.04 s) and over in the third (0.06 s).
    void Frame(std::chrono::nanoseconds time = 20ms) { loop.Step(time); }

    // Must stay the first member: `loop` refers into it, and it has to outlive everything that
    // uses the loop.
    Engine::Application application;
    Engine::FrameLoop& loop = application.Loop();
    AwaiterManager& manager = AwaiterManager::Instance();
    std::string log;
};

class AwaiterThreads : public AwaiterTest {};

// `wait` and `text` are taken by value because they must live in the coroutine's frame across the
// wait. `log` is a reference, so the string has to outlive the coroutine.
template <class T>
Task<> Append(std::string& log, T wait, std::string text) {
    co_await wait;
    log += text;
}

Engine::StepRoutineOf<int> Count(int end) {
    for (int i = 1; i <= end; ++i) co_yield i;
}

// Yields once before it throws, so the error comes from a later step and not from the first one.
Engine::StepRoutine Break() {
    co_yield nullptr;
    throw Varnis::FormatException("broken");
}

// Its last value is `result`, whatever `inner` has yielded before: Around(Count(2), 7) gives 7,
// not 2.
Engine::StepRoutineOf<int> Around(Engine::StepRoutine inner, int result) {
    co_yield inner;
    co_yield result;
}

TEST_F(AwaiterTest, GoesOnInThePhaseInWhichTheWaitEnds) {
    const auto update = loop.On(Engine::Phase::Update, [this] { log += "u"; });
    const auto draw = loop.On(Engine::Phase::Draw, [this] { log += "d"; });
    const Task<> waits[] = {Append(log, Awaiter::EndOfFrame(), "E"), Append(log, Awaiter::NextFrame(), "N"),
                            Append(log, Awaiter::FixedUpdate(), "P"),
                            Append(log, Awaiter::Delay(0.05f), "D")};
    Frame();
    // Each letter shows its place in the frame: the fixed update comes first, NextFrame goes on
    // after the update listener, and EndOfFrame after the draw listener. D is missing until the
    // third frame, where it follows the update.
    EXPECT_EQ(log, "PuNdE");
    log.clear();
    Frame();
    Frame();
    EXPECT_EQ(log, "uduDd");
    for (const Task<>& wait : waits) EXPECT_TRUE(wait.IsCompletedSuccessfully());
}

// Two waits for the same game time are the same awaiter, while each real-time delay is one of its
// own.
TEST_F(AwaiterTest, SharesWaitsOfGameTimeOnly) {
    EXPECT_EQ(Awaiter::Delay(0.7f), Awaiter::Delay(0.7f));
    EXPECT_NE(Awaiter::RealtimeDelay(1), Awaiter::RealtimeDelay(1));
}

TEST_F(AwaiterTest, GivesTheLastValueOfARoutine) {
    // The routines are parameters and not captures, since the lambda object is gone after this
    // statement while the coroutine goes on. Parameters are kept in its frame. The result is 3 *
    // 10 + 7 = 37.
    const Task<int> sum = [](Engine::StepRoutineOf<int> a, Engine::StepRoutineOf<int> b) -> Task<int> {
        const int first = co_await a;
        co_return first * 10 + co_await b;
    }(Count(3), Around(Count(2), 7));
    for (int i = 0; i < 8; ++i) Frame();
    EXPECT_EQ(sum.GetResult(), 37);
}

// The owner runs `count`; the two tasks only wait for it, one directly and one through Around.
TEST_F(AwaiterTest, LeavesRoutinesToTheirOwners) {
    Engine::RoutineOwner owner(loop);
    const auto count = Count(3);
    owner.Start(count);
    const auto read = [](Engine::StepRoutineOf<int> routine) -> Task<int> { co_return co_await routine; };
    const Task<int> direct = read(count), inner = read(Around(count, 7));
    Frame();
    // If the waiting tasks stepped the routine as well, it would already be past 2 after this
    // frame.
    EXPECT_EQ(std::any_cast<int>(std::get<std::any>(count.Current())), 2);
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(direct.GetResult(), 3);
    EXPECT_EQ(inner.GetResult(), 7);
}

// The routine yields a string literal, but the awaited value has to arrive as a std::string.
TEST_F(AwaiterTest, TakesTheLastValueAsTheRoutinesType) {
    const auto text = []() -> Engine::StepRoutineOf<std::string> { co_yield "text"; };
    const Task<std::string> task = [](Engine::StepRoutineOf<std::string> routine) -> Task<std::string> {
        co_return co_await routine;
    }(text());
    for (int i = 0; i < 2; ++i) Frame();
    EXPECT_EQ(task.GetResult(), "text");
}

// Break throws inside Around, and the error comes out at the co_await of the outer routine, where
// the waiting coroutine can catch it like any other.
TEST_F(AwaiterTest, RaisesTheErrorOfARoutineOrOfOneThatItYields) {
    const Task<std::string> text = [](Engine::StepRoutineOf<int> routine) -> Task<std::string> {
        try {
            co_await routine;
        } catch (const Varnis::FormatException& error) {
            co_return error.Message();
        }
        co_return "no error";
    }(Around(Break(), 1));
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(text.GetResult(), "broken");
}

TEST_F(AwaiterTest, LeavesErrorsOfTheMainThreadInTheEnginesLog) {
    std::string errors;
    const auto listening = application.Log().Listen([&](auto, const std::string& text) { errors += text; });
    // The error must not leave Frame, as that would end the test here. It goes to the log, whose
    // text may continue after the message.
    loop.MainThread()->Post([] { throw Varnis::FormatException("broken"); });
    Frame();
    EXPECT_TRUE(errors.starts_with("broken")) << errors;
}

TEST_F(AwaiterTest, GivesBackWaitsThatCanNoLongerEnd) {
    const auto local = std::make_shared<int>(0);
    // The parameter has no name but is still kept in the coroutine's frame. That makes the count
    // 2, and its fall to 1 proves that the frame was destroyed.
    const auto wait = [](std::shared_ptr<int>) -> Task<> { co_await Awaiter::Delay(1); };
    const Task<> before = wait(local);
    EXPECT_EQ(local.use_count(), 2);
    manager.Object().Destroy();
    EXPECT_EQ(local.use_count(), 1);
    // The abandoned task neither succeeds nor fails; it stays open for good.
    EXPECT_FALSE(before.IsCompleted());
}

TEST_F(AwaiterTest, ChecksItsOwnUse) {
    // Returns the message of the error, or an empty string if there was none. The expected texts
    // are compared letter by letter, so their spelling counts.
    const auto message = [](auto call) -> std::string {
        try {
            call();
        } catch (const Varnis::Exception& error) {
            return error.Message();
        }
        return "";
    };
    const Awaiter::CoroutineAwaiter<int> awaiter;
    EXPECT_EQ(message([&] { awaiter.GetResult(); }), "Asert CoroutineAwaiter [IsDone]=False !");
    awaiter.OnCompleted([this] { log += "c"; });
    // An awaiter takes one continuation; a second is refused while the first is still waiting.
    EXPECT_EQ(message([&] { awaiter.OnCompleted([] {}); }), "Asert CoroutineAwaiter continuation is null!");
    // The continuation runs within this call, so "c" is in the log without a frame.
    awaiter.Complete(5, nullptr);
    EXPECT_EQ(log, "c");
    EXPECT_EQ(awaiter.GetResult(), 5);
    EXPECT_EQ(message([&] { awaiter.Complete(6, nullptr); }), "Asert CoroutineAwaiter [IsDone]=True !");
    EXPECT_EQ(message([&] { awaiter.OnCompleted([] {}); }), "Asert CoroutineAwaiter [IsDone]=True !");
    const Awaiter::CoroutineAwaiter<> done;
    done.Complete(nullptr);
    EXPECT_EQ(message([&] { done.OnCompleted([] {}); }), "Asert CoroutineAwaiter [IsDone]=True !");
}

TEST_F(AwaiterTest, TurnsTasksIntoStepRoutines) {
    const Varnis::TaskCompletionSource<int> source;
    auto routine = Extensions::AsIEnumerator(source.GetTask());
    const auto value = [&] { return std::any_cast<int>(std::get<std::any>(routine.Current())); };
    EXPECT_TRUE(routine.Advance());
    // While the task is open, each step yields the default value of its type. The result comes as
    // one more value, and only the step after it ends the routine.
    EXPECT_EQ(value(), 0);
    source.SetResult(4);
    EXPECT_TRUE(routine.Advance());
    EXPECT_EQ(value(), 4);
    EXPECT_FALSE(routine.Advance());

    auto failing =
        Extensions::AsIEnumerator(Task<>::FromException(std::make_exception_ptr(Varnis::FormatException())));
    // A failed task raises its error from the step instead of yielding a value.
    EXPECT_THROW(failing.Advance(), Varnis::FormatException);
}

TEST_F(AwaiterThreads, BringsEveryThreadToTheMainThread) {
    std::thread::id resumedOn;
    Task<> wait;
    std::thread([&] {
        // The thread id is passed as a parameter because the lambda object does not live as long
        // as the coroutine. The join below makes `wait` readable here before the first frame runs.
        wait = [](std::thread::id& thread) -> Task<> {
            co_await Awaiter::NextFrame();
            thread = std::this_thread::get_id();
        }(resumedOn);
    }).join();
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_TRUE(wait.IsCompleted());
    EXPECT_EQ(resumedOn, std::this_thread::get_id());
}

// The awaiter is complete before anyone waits for it, yet the code after the wait does not run at
// once. It is left to the next frame, so the log is empty until then.
TEST_F(AwaiterThreads, BringsEvenALateWaitToTheMainThread) {
    const Awaiter::CoroutineAwaiter<> over;
    over.Complete(nullptr);
    const Task<> wait = std::async([&] { return Append(log, over, "late"); }).get();
    EXPECT_EQ(log, "");
    Frame();
    EXPECT_EQ(log, "late");
}

TEST_F(AwaiterThreads, AwaitsTheExitCodeOfAProcess) {
    const auto process = Varnis::Process::Start({"sh", "-c", "exit 3"});
    const Task<int> code = [](Varnis::Process child) -> Task<int> { co_return co_await child; }(process);
    // The child runs in real time, but its end is noticed only by a frame, so the loop does both.
    // It gives up after 2000 rounds of at least 5 ms, about ten seconds.
    for (int i = 0; i < 2000 && !code.IsCompleted(); ++i) {
        std::this_thread::sleep_for(5ms);
        Frame();
    }
    EXPECT_EQ(code.GetResult(), 3);
    // A program that cannot be started is an error of Start, not an exit code.
    EXPECT_THROW(Varnis::Process::Start({"/no/such/program"}), Varnis::IOException);
}

}  // namespace
