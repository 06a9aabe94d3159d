/*
 * Feeds scripted window events into an input object and checks what a game would read from it:
 * axes, buttons, fingers, the pointer and the list of arrived events. Events are queued on a
 * ScriptedWindow first, and a step of the application's loop then turns them into the state of one
 * frame, so a test must call Frame() between acting and reading. The table of axes goes round the
 * loop and hands polled events straight to an Input of its own. The last test runs the whole loop
 * to pin down the order of input, game code and presentation within a frame.
 */
#include <chrono>
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Vector2;
using Window::FingerPhase;
using Window::Key;
using Window::Stick;

class InputTest : public testing::Test {
protected:
    void Frame() { application.Loop().Step(100ms); }

    // Members are initialised in the order of their declaration: the application takes the window,
    // and the input reference points into the application, so these three lines cannot change
    // places.
    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    Application application{{.window = window}};
    const Input& input = application.Input();
};

TEST_F(InputTest, AxesKnowKeysMouseAndGamePad) {
    // Both helpers return closures that copy their arguments, because the closures run later, when
    // the parameters of the helper are gone.
    const auto push = [](Stick stick, Vector2 position) {
        return [=](Window::ScriptedWindow& on) { on.Arrive(Window::StickMove{stick, position}); };
    };
    const auto press = [](std::vector<Key> keys) {
        return [=](Window::ScriptedWindow& on) {
            for (const Key key : keys) on.Press(key);
        };
    };
    // Two keys for the same direction count once (D and Right give 1), and opposite keys cancel
    // out (Left and D give 0). The stick's numbers fit a dead zone of 0.2 with the rest stretched
    // to the full range: (0.6 - 0.2) / 0.8 = 0.5, while 0.1 gives 0.
    const struct {
        std::function<void(Window::ScriptedWindow&)> act;
        const char* axis;
        float value;
    } cases[] = {
        {press({Key::A}), "Horizontal", -1},
        {press({Key::D, Key::Right}), "Horizontal", 1},
        {press({Key::Left, Key::D}), "Horizontal", 0},
        {press({Key::GameUp}), "Vertical", 1},
        {press({Key::S}), "Vertical", -1},
        {push(Stick::Left, {0.6f, 0}), "Horizontal", 0.5f},
        {push(Stick::Left, {0, -1}), "Vertical", -1},
        {push(Stick::Left, {0.1f, 0.1f}), "Horizontal", 0},  // too small to be a movement of the stick
        {push(Stick::Right, {-1, 0}), "Mouse X", -12},       // for a frame of 0.1 s
        {[](auto& on) {
             // The pointer's way is scaled by a tenth: 30 to the right reads as 3, and 50 along
             // the other axis as 5.
             on.MovePointer({30, 50});
         },
         "Mouse X", 3},
        {[](auto& on) {
             on.MovePointer({30, 50});
         },
         "Mouse Y", 5},
        {[](auto& on) {
             on.Arrive(Window::WheelTurn{{0, -2}});
         },
         "Mouse ScrollWheel", -2},
    };
    for (const auto& [act, axis, value] : cases) {
        // A fresh Input and window for each row keep a held key or a pushed stick from leaking
        // into the next one.
        Input tested;
        Window::ScriptedWindow on;
        act(on);
        tested.BeginFrame(on.Poll(), false, 0.1);
        EXPECT_NEAR(tested.Axis(axis), value, 1e-5f) << axis << " " << &act - &cases[0].act;
    }
    // Buttons and axes are separate sets of names. "Jump" works as a button in the next test, yet
    // asking for it as an axis throws instead of returning 0.
    EXPECT_THROW(input.Axis("Jump"), std::invalid_argument);
    EXPECT_THROW(input.IsHeld("Horizontal"), std::invalid_argument);
}

TEST_F(InputTest, NoStrokeIsMissed) {
    // Takes a Key as well as the name of a button. The order of the words is fixed and does not
    // tell which came first in the frame.
    const auto state = [&](const auto& button) {
        return std::string(input.WentDown(button) ? "down " : "") + (input.IsHeld(button) ? "held " : "") +
               (input.WentUp(button) ? "up" : "");
    };
    window->Press(Key::W);
    // A stroke goes down and up before the frame is read. Its release is held back by one frame,
    // so the first frame shows "down held " and a later one shows "up".
    window->Strike(Key::Space);
    Frame();
    EXPECT_EQ(state(Key::W), "down held ");
    EXPECT_EQ(state("Jump"), "down held ");
    window->Arrive(Window::KeyChange{.key = Key::W, .isDown = true, .isRepeat = true});
    // The second stroke lands in the frame that still owes the first one's release, hence "down
    // held up". Its own release follows in the third frame. The repeated W is no new press, so W
    // stays merely held.
    window->Strike(Key::Space);
    Frame();
    EXPECT_EQ(state(Key::W), "held ");
    EXPECT_EQ(state("Jump"), "down held up");
    window->Release(Key::W);
    Frame();
    EXPECT_EQ(state(Key::W), "up");
    EXPECT_EQ(state("Jump"), "up");
    Frame();
    EXPECT_EQ(state(Key::W), "");
    EXPECT_EQ(state("Jump"), "");
}

TEST_F(InputTest, FingersHavePhasesAndTheFirstMovesThePointer) {
    const auto phases = [&] {
        std::vector<std::pair<std::int64_t, FingerPhase>> all;
        for (const Finger& finger : input.Fingers()) all.emplace_back(finger.id, finger.phase);
        return all;
    };
    using Phases = decltype(phases());
    window->Touch({10, 10}, FingerPhase::Began, 1);
    window->Touch({90, 90}, FingerPhase::Began, 2);
    Frame();
    EXPECT_EQ(phases(), (Phases{{1, FingerPhase::Began}, {2, FingerPhase::Began}}));
    EXPECT_EQ(input.Pointer(), Vector2(10, 10));
    // A finger moves the pointer but does not press the left mouse button.
    EXPECT_FALSE(input.WentDown(Key::MouseLeft));

    // Two moves within a frame add up: from 10 over 20 to 25 gives a way of 15. Finger 2 sent
    // nothing, so it turns from Began to Resting.
    window->Touch({20, 10}, FingerPhase::Moved, 1);
    window->Touch({25, 10}, FingerPhase::Moved, 1);
    Frame();
    EXPECT_EQ(phases(), (Phases{{1, FingerPhase::Moved}, {2, FingerPhase::Resting}}));
    EXPECT_EQ(input.Fingers()[0].moved, Vector2(15, 0));
    EXPECT_EQ(input.Pointer(), Vector2(25, 10));

    // An ended finger stays in the list for the frame of its end. The pointer stays where finger 1
    // left it and does not jump to finger 2, which is still down.
    window->Touch({25, 10}, FingerPhase::Ended, 1);
    window->Touch({80, 80}, FingerPhase::Moved, 2);
    Frame();
    EXPECT_EQ(phases(), (Phases{{1, FingerPhase::Ended}, {2, FingerPhase::Moved}}));
    EXPECT_EQ(input.Pointer(), Vector2(25, 10));

    window->Touch({80, 80}, FingerPhase::Ended, 2);
    Frame();
    // A tap begins and ends at once, but is spread over two frames like a key stroke, so that both
    // phases can be seen.
    window->Tap({50, 50});
    Frame();
    EXPECT_EQ(phases(), (Phases{{0, FingerPhase::Began}}));
    EXPECT_EQ(input.Pointer(), Vector2(50, 50));
    Frame();
    EXPECT_EQ(phases(), (Phases{{0, FingerPhase::Ended}}));
    Frame();
    EXPECT_EQ(phases(), Phases());
}

TEST_F(InputTest, ALostFocusLetsGoOfAllWhileFramesGoOn) {
    window->Press(Key::D);
    window->Press(Key::MouseRight);
    window->Touch({10, 10}, FingerPhase::Began);
    window->Arrive(Window::StickMove{Stick::Right, {1, 1}});
    Frame();
    // Losing the focus releases keys and mouse buttons, centres the stick and cancels the finger,
    // without a release event from the window. Cancelled differs from Ended, so a game can tell an
    // interrupted touch from a finished one.
    window->SetFocus(false);
    Frame();
    EXPECT_FALSE(application.Window().HasFocus());
    EXPECT_TRUE(input.WentUp(Key::D));
    EXPECT_FALSE(input.IsHeld(Key::MouseRight));
    EXPECT_EQ(input.Axis("Horizontal"), 0);
    EXPECT_EQ(input.Axis("Mouse X"), 0);
    ASSERT_EQ(input.Fingers().size(), 1u);
    EXPECT_EQ(input.Fingers()[0].phase, FingerPhase::Cancelled);
    Frame();
    EXPECT_TRUE(input.Fingers().empty());
    EXPECT_EQ(window->PresentedFrames(), 3);
}

TEST_F(InputTest, TypedTextMovesNobody) {
    // While text is typed, W does not move the vertical axis, but the game pad and F5 still work.
    application.Window().BeginTyping({1, 2, 3, 4});
    window->Press(Key::W);
    window->Type("w");
    window->Press(Key::GameRight);
    window->Press(Key::F5);
    Frame();
    EXPECT_EQ(input.Axis("Vertical"), 0);
    EXPECT_EQ(input.Axis("Horizontal"), 1);
    EXPECT_TRUE(input.IsHeld(Key::F5));
    // Index 1 is the text because the press of W, though it moves nothing, is still listed before
    // it in order of arrival.
    EXPECT_EQ(std::get<Window::TextTyped>(input.Arrived().at(1)).text, "w");
    application.Window().EndTyping();
    window->Type("lost");
    Frame();
    EXPECT_TRUE(input.Arrived().empty());
}

TEST_F(InputTest, ComesBeforeTheGameAndTheFrameIsShownAtItsEnd) {
    bool hasSeen = false;
    // The posted call runs within the first frame and already sees the key, so input must be read
    // before posted work is done.
    application.Loop().MainThread()->Post([&] { hasSeen = input.WentDown(Key::Return); });
    const Varnis::Subscription end = application.Loop().On(Phase::EndOfFrame, [&] {
        EXPECT_EQ(window->PresentedFrames(), 0);
        // The new size counts from the next frame on.
        window->Resize({.size = {2400, 1080}, .lostLeft = 60, .lostRight = 60});
        EXPECT_EQ(application.Window().Size().X, 1280);
    });
    window->Press(Key::Return);
    // The wish to close lets Run() return, but the frame that received it is still finished and
    // presented: one frame, one presentation.
    window->Arrive(Window::CloseWish());
    application.Loop().Run();
    EXPECT_TRUE(hasSeen);
    EXPECT_EQ(application.Loop().FrameNumber(), 1);
    EXPECT_EQ(window->PresentedFrames(), 1);
    // Polling brings the new size into effect. The safe area loses 60 on either side: it starts at
    // 60 and is 2400 - 60 - 60 = 2280 wide.
    window->Poll();
    EXPECT_EQ(application.Window().SafeArea(), Rectangle(60, 0, 2280, 1080));
}

}  // namespace
}  // namespace Engine
