/*
 * Drives frame loops by hand or by Run and checks what runs in a frame, in which order and how
 * often. Callbacks and waiters write names into a shared log, which is compared with the expected
 * order. In one frame, posted work comes first, then the physics steps that are due, Update,
 * LateUpdate, Draw and EndOfFrame, and last the waits for the end of the frame. Several tests let
 * a callback throw, unsubscribe, start a frame or destroy the loop, since a callback may do so at
 * any point of this path.
 */
#include <gtest/gtest.h>
#include <memory>
#include <optional>
#include <stdexcept>

#include "platform/engine/FrameLoop.h"
#include "tests/platform/engine/RecordingWaiter.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// Listed against the order in which they run, so that a loop that merely follows the order of
// subscription fails.
constexpr std::pair<Phase, const char*> kPhases[] = {
    {Phase::EndOfFrame, "end"}, {Phase::Draw, "draw"},           {Phase::LateUpdate, "late"},
    {Phase::Update, "update"},  {Phase::PhysicsStep, "physics"},
};

// An exception_ptr gives access to its exception only by throwing it again.
std::string MessageOf(const std::exception_ptr& error) {
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        return exception.what();
    }
}

TEST(FrameLoop, RunsThePhasesInOrderAndPhysicsByGameTime) {
    Names log;
    FrameLoop loop;
    std::vector<Varnis::Subscription> subscriptions;
    for (const auto& [phase, name] : kPhases) {
        subscriptions.push_back(loop.On(phase, [&log, name = name] { log.push_back(name); }));
    }
    // Physics steps every 20 ms of game time, and the rest is carried over. The game time ends at
    // 19, 20, 90, 100, 100 and 140 ms, so 0, 1, 3, 1, 0 and 2 multiples of 20 are passed.
    const struct {
        std::chrono::milliseconds frameTime;
        double timeScale;
        int physicsSteps;
    } frames[] = {{19ms, 1, 0}, {1ms, 1, 1}, {70ms, 1, 3}, {10ms, 1, 1}, {100ms, 0, 0}, {10ms, 4, 2}};
    for (const auto& frame : frames) {
        log.clear();
        loop.MainThread()->Post([&] { log.push_back("posted"); });
        loop.SetTimeScale(frame.timeScale);
        loop.Step(frame.frameTime);
        Names expected = {"posted"};
        expected.insert(expected.end(), static_cast<std::size_t>(frame.physicsSteps), "physics");
        expected.insert(expected.end(), {"update", "late", "draw", "end"});
        EXPECT_EQ(log, expected) << frame.frameTime.count() << " ms";
    }
    EXPECT_EQ(loop.FrameNumber(), 6);
    // Both are game time: the last frame has 10 ms * 4 = 40 ms. Real time ignores the scale and
    // adds up to 210 ms.
    EXPECT_DOUBLE_EQ(loop.FrameSeconds(), 0.04);
    EXPECT_DOUBLE_EQ(loop.GameSeconds(), 0.14);
    EXPECT_DOUBLE_EQ(loop.RealSeconds(), 0.21);
}

TEST(FrameLoop, WorkPostedByPostedWorkWaitsForTheNextFrame) {
    int runs = 0;
    FrameLoop loop;
    // Posts itself again on each run. If a frame also ran what is posted meanwhile, the first Step
    // would not return.
    std::function<void()> again = [&] {
        ++runs;
        loop.MainThread()->Post(again);
    };
    loop.MainThread()->Post(again);
    loop.Step(1ms);
    EXPECT_EQ(runs, 1);
    loop.Step(1ms);
    EXPECT_EQ(runs, 2);
}

TEST(FrameLoop, AnErrorEndsOnlyItsCallback) {
    Names log;
    FrameLoop loop;
    // The handler of the main thread also receives the errors of phase callbacks and waiters, not
    // just those of posted work.
    loop.MainThread()->SetErrorHandler([&](std::exception_ptr error) { log.push_back(MessageOf(error)); });
    loop.MainThread()->Post([] { throw std::runtime_error("post"); });
    loop.MainThread()->Post([&] { log.push_back("posted"); });
    const Varnis::Subscription failing = loop.On(Phase::Update, [] { throw std::runtime_error("callback"); });
    const Varnis::Subscription next = loop.On(Phase::Update, [&] { log.push_back("next"); });
    RecordingWaiter waiter(log, "waiter", [] { throw std::runtime_error("wait"); });
    loop.Wait(EndOfFrame(), waiter);
    loop.Step(1ms);
    // The waiter first writes its name and then throws, hence "waiter" before "wait".
    EXPECT_EQ(log, (Names{"post", "posted", "callback", "next", "waiter", "wait"}));

    // Even an error from the handler must not keep the next callback from running. `failing` is
    // still subscribed and triggers it.
    loop.MainThread()->SetErrorHandler([](std::exception_ptr) { throw std::runtime_error("handler"); });
    loop.Step(1ms);
    EXPECT_EQ(log.back(), "next");
}

TEST(FrameLoop, CallbacksMayComeAndGoDuringACall) {
    Names log;
    FrameLoop loop;
    Varnis::Subscription self, added;
    auto victim = std::make_unique<Varnis::Subscription>();
    // The text stands for captured values, which must live until the callback has returned.
    self = loop.On(Phase::Update, [&, text = std::string(100, 'x')] {
        // Cancels the subscription whose callback is running. The captured text is still read
        // three lines below.
        self = nullptr;
        victim = nullptr;
        added = loop.On(Phase::Update, [&] { log.push_back("added"); });
        log.push_back(text.substr(99));
    });
    *victim = loop.On(Phase::Update, [&] { log.push_back("victim"); });
    const Varnis::Subscription last = loop.On(Phase::Update, [&] { log.push_back("last"); });
    loop.Step(1ms);
    // The victim was due after this callback and is skipped at once. What is added during a call
    // waits for the next one.
    EXPECT_EQ(log, (Names{"x", "last"}));
    loop.Step(1ms);
    EXPECT_EQ(log, (Names{"x", "last", "last", "added"}));
}

TEST(FrameLoop, FramesDoNotNest) {
    FrameLoop loop;
    bool refused = false;
    const Varnis::Subscription nesting = loop.On(Phase::Draw, [&] {
        EXPECT_THROW(loop.Step(1ms), std::logic_error);
        // Shows that the callback really ran, as the check inside it would otherwise pass
        // unnoticed.
        refused = true;
    });
    loop.Step(1ms);
    EXPECT_TRUE(refused);
}

TEST(FrameLoop, AnyCallbackMayDestroyTheLoop) {
    for (const char* const place : {"posted", "physics", "update", "end", "waiter"}) {
        Names log;
        auto loop = std::make_unique<FrameLoop>();
        // Is kept apart from the loop, so that it can still be used after the loop is gone.
        const auto thread = loop->MainThread();
        const auto visit = [&](std::string name) {
            log.push_back(name);
            if (name == place) loop = nullptr;
        };
        std::vector<Varnis::Subscription> subscriptions;
        for (const auto& [phase, name] : kPhases) {
            // With two callbacks for each phase, the loop must also stop between two of the same
            // phase.
            for (int twice = 0; twice < 2; ++twice) {
                subscriptions.push_back(loop->On(phase, [&visit, name = name] { visit(name); }));
            }
        }
        thread->Post([&] { visit("posted"); });
        thread->Post([&] { visit("posted"); });
        RecordingWaiter waiter(log, "waiter", [&] { visit("waiter"); });
        RecordingWaiter pending(log, "pending");
        loop->Wait(EndOfFrame(), waiter);
        loop->Wait(EndOfFrame(), pending);

        // 20 ms are just enough for one physics step, so the case "physics" is reached too.
        loop->Step(20ms);
        EXPECT_EQ(loop, nullptr);
        // No callback runs after the one that destroyed the loop. The waits were abandoned while it ran.
        while (log.back().back() == '~') log.pop_back();
        EXPECT_EQ(log.back(), place);
        // The waiter writes its name once itself and once through `visit`, so it counts 2. A count
        // of 1 elsewhere shows that the second callback did not run.
        EXPECT_EQ(std::count(log.begin(), log.end(), place), place == std::string("waiter") ? 2 : 1);
        EXPECT_FALSE(waiter.IsWaiting());
        EXPECT_FALSE(pending.IsWaiting());
        // Work posted without a loop is dropped silently.
        thread->Post([&] { ADD_FAILURE() << "ran without a loop"; });
    }
}

TEST(FrameLoop, RunKeepsTheFrameRateUntilStopped) {
    FrameLoop loop({.physicsStep = 20ms, .frameRate = 1000});
    // Replaces the rate given at the start. Ten frames at 200 take at least 50 ms, but at 1000
    // they would take only 10 ms.
    loop.SetFrameRate(200);
    const Varnis::Subscription stopping = loop.On(Phase::Update, [&] {
        if (loop.FrameNumber() == 10) loop.Stop();
    });
    const auto start = std::chrono::steady_clock::now();
    loop.Run();
    const std::chrono::duration<double> elapsed = std::chrono::steady_clock::now() - start;
    EXPECT_EQ(loop.FrameNumber(), 10);
    EXPECT_GE(loop.RealSeconds(), 10 / 200.0);
    // The loop must not count more time than has really passed.
    EXPECT_LE(loop.RealSeconds(), elapsed.count());
    EXPECT_THROW(loop.SetFrameRate(0), std::invalid_argument);
}

TEST(FrameLoop, RunHoldsFramesBackThatNoDisplayHolds) {
    FrameLoop loop({.physicsStep = 20ms, .frameRate = 200});
    // Tells the loop that drawing waits for a display, though nothing here does. The loop must
    // then still hold each frame for at least three quarters of its 5 ms, 37.5 ms for ten.
    loop.SetDrawingWaits(true);
    const Varnis::Subscription stopping = loop.On(Phase::Update, [&] {
        if (loop.FrameNumber() == 10) loop.Stop();
    });
    loop.Run();
    EXPECT_GE(loop.RealSeconds(), 10 * 0.75 / 200);
}

}  // namespace
}  // namespace Engine
