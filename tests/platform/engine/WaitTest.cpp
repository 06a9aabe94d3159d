/*
 * Checks when waits end and what may happen to a waiter meanwhile. A test hands the loop an
 * instruction, or null for the next frame, together with a RecordingWaiter; the loop's steps then
 * end the wait, and the waiter writes its name and calls the function it was given. That function
 * may itself begin, cancel or destroy waits, so several tests change the loop's waiters while the
 * loop is working through them.
 */
#include <gtest/gtest.h>
#include <memory>
#include <stdexcept>

#include "platform/engine/FrameLoop.h"
#include "tests/platform/engine/RecordingWaiter.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// The number of the frame and the phase in which a wait ends. It begins in the second frame: in a post, in
// Update or at the end. Frames take 20 ms, which is one physics step. From the fourth frame on, game time
// runs at half speed, so only every second frame has a physics step.
TEST(Wait, EndsInItsPhase) {
    const auto never = [] { return false; };
    // The 0.04 seconds begin in frame 2, at 40 ms, and so are over at 80 ms. Real time gets there
    // in frame 4. Game time stands at 60 ms after frame 3 and gains 10 ms in each later one, so it
    // gets there in frame 5. Physics comes before Update within a frame, so a wait for it that
    // begins in Update ends a frame later than one begun in a post.
    const struct {
        const char* name;
        std::function<std::shared_ptr<WaitInstruction>()> make;
        std::string begunInPost, begunInUpdate, begunAtEnd;
    } cases[] = {
        {"next frame", [] { return nullptr; }, "3 update", "3 update", "3 update"},
        {"end of frame", [] { return EndOfFrame(); }, "2 end", "2 end", "3 end"},
        {"physics step", [] { return PhysicsStep(); }, "2 physics", "3 physics", "3 physics"},
        {"no seconds", [] { return Seconds(0); }, "3 update", "3 update", "3 update"},
        {"game time", [] { return Seconds(0.04f); }, "5 update", "5 update", "5 update"},
        {"real time", [] { return RealSeconds(0.04f); }, "4 update", "4 update", "4 update"},
        {"until", [&] { return Until(std::not_fn(never)); }, "3 update", "3 update", "3 update"},
        {"while", [&] { return While(never); }, "3 update", "3 update", "3 update"},
    };
    for (const auto& test : cases) {
        FrameLoop loop;
        std::string place;
        std::vector<Varnis::Subscription> places;
        const std::pair<Phase, const char*> phases[] = {{Phase::PhysicsStep, "physics"},
                                                        {Phase::Update, "update"},
                                                        {Phase::LateUpdate, "late"},
                                                        {Phase::Draw, "draw"},
                                                        {Phase::EndOfFrame, "end"}};
        // These listeners are added before any wait begins, so place already names the current
        // phase when a wait ends in it.
        for (const auto& [phase, name] : phases) {
            places.push_back(loop.On(phase, [&, name = name] { place = name; }));
        }
        // A wait that did not end would leave its string empty, which matches no row.
        std::string ends[3];
        const auto note = [&](std::string& end) {
            return [&] { end = std::to_string(loop.FrameNumber()) + " " + place; };
        };
        Names log;
        RecordingWaiter inPost(log, "", note(ends[0]));
        RecordingWaiter inUpdate(log, "", note(ends[1]));
        RecordingWaiter atEnd(log, "", note(ends[2]));

        loop.Step(20ms);
        // The post runs at the start of the next step, before that frame's physics.
        loop.MainThread()->Post([&] { loop.Wait(test.make(), inPost); });
        Varnis::Subscription update = loop.On(Phase::Update, [&] { loop.Wait(test.make(), inUpdate); });
        Varnis::Subscription end = loop.On(Phase::EndOfFrame, [&] { loop.Wait(test.make(), atEnd); });
        loop.Step(20ms);
        // Both listeners must go after one frame; otherwise they would begin the wait anew in each
        // frame and replace the one being measured.
        update = nullptr;
        end = nullptr;
        loop.Step(20ms);
        loop.SetTimeScale(0.5);
        for (int i = 0; i < 3; ++i) loop.Step(20ms);
        EXPECT_EQ(ends[0], test.begunInPost) << test.name;
        EXPECT_EQ(ends[1], test.begunInUpdate) << test.name;
        EXPECT_EQ(ends[2], test.begunAtEnd) << test.name;
    }
}

TEST(Wait, WaitersShareAnInstructionAndGoOnInTheOrderInWhichTheyBegan) {
    Names log;
    FrameLoop loop;
    const auto tenth = Seconds(0.1f);
    int asked = 0;
    // True at the tenth question alone, so it ends in frame 10 only if the loop asks exactly once
    // per frame. That is also when the tenth of a second is over, after ten frames of 10 ms.
    const auto condition = Until([&] { return ++asked == 10; });
    RecordingWaiter first(log, "first"), second(log, "second"), third(log, "third"), late(log, "late");
    loop.Wait(tenth, first);
    loop.Wait(condition, second);
    loop.Wait(tenth, third);
    loop.Step(10ms);
    // Shares the instruction but begins 10 ms later and so ends in frame 11: the beginning belongs
    // to each wait and not to the instruction.
    loop.Wait(tenth, late);
    for (int i = 2; i < 10; ++i) loop.Step(10ms);
    EXPECT_EQ(log, Names());
    loop.Step(10ms);
    // First and third share an instruction, yet second keeps its place between them.
    EXPECT_EQ(log, (Names{"first", "second", "third"}));
    loop.Step(10ms);
    EXPECT_EQ(log.back(), "late");
}

TEST(Wait, AWaiterCanBeginCancelAndDestroyWaits) {
    Names log;
    FrameLoop loop;
    auto destroyed = std::make_unique<RecordingWaiter>(log, "destroyed");
    RecordingWaiter cancelled(log, "cancelled");
    std::unique_ptr<RecordingWaiter> self;
    // Runs while the loop is ending the waits of this frame, and takes away two that are still due
    // as well as the waiter being called. The function survives this because RecordingWaiter calls
    // a copy of it.
    self = std::make_unique<RecordingWaiter>(log, "self", [&] {
        destroyed = nullptr;
        cancelled.Cancel();
        self = nullptr;
    });
    RecordingWaiter* again = nullptr;
    RecordingWaiter repeating(log, "repeating", [&] { loop.Wait(nullptr, *again); });
    again = &repeating;
    loop.Wait(nullptr, *self);
    loop.Wait(nullptr, *destroyed);
    loop.Wait(nullptr, cancelled);
    loop.Wait(EndOfFrame(), repeating);
    loop.Wait(nullptr, repeating);  // replaces its other wait
    loop.Step(1ms);
    // The wait that repeating begins inside its own call belongs to the next frame; otherwise this
    // step would never finish.
    EXPECT_EQ(log, (Names{"self", "repeating"}));
    loop.Step(1ms);
    EXPECT_EQ(log, (Names{"self", "repeating", "repeating"}));
}

TEST(Wait, APredicateMayEndItsOwnWaitAndItsErrorGoesToTheWaiter) {
    Names log;
    FrameLoop loop;
    auto waiter = std::make_unique<RecordingWaiter>(log, "destroyed");
    // The text is too long for a string's inner buffer and lies on the heap, so reading it after
    // the waiter is gone shows that the predicate itself still lives. It returns true, but nobody
    // is left to be told.
    loop.Wait(Until([&, text = std::string(100, 'x')] {
                  waiter = nullptr;
                  return text.size() == 100;
              }),
              *waiter);
    RecordingWaiter failing(log, "failing"), last(log, "last");
    loop.Wait(Until([]() -> bool { throw std::runtime_error("predicate"); }), failing);
    loop.Wait(nullptr, last);
    loop.Step(1ms);
    // The error reaches only the waiter whose predicate threw; the next one still has its turn.
    EXPECT_EQ(log, (Names{"failing!", "last"}));
}

TEST(Wait, ADestroyedLoopAbandonsItsWaiters) {
    Names log;
    RecordingWaiter frame(log, "frame"), physics(log, "physics");
    auto loop = std::make_unique<FrameLoop>();
    loop->Wait(nullptr, frame);
    loop->Wait(PhysicsStep(), physics);
    loop = nullptr;
    EXPECT_EQ(log, (Names{"physics~", "frame~"}));
    // A waiter may outlive its loop and then no longer counts as waiting.
    EXPECT_FALSE(frame.IsWaiting());
}

}  // namespace
}  // namespace Engine
