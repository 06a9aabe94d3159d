/*
 * Drives a real SystemWindow on a virtual display and checks what it shows and which events it
 * reports. Input comes from outside, through commands that the display runs, or from events and
 * virtual game pads handed to SDL. Nothing arrives by itself: Wait has to run frames, and each
 * frame polls the window, appends the events to a shared list, draws a test picture and presents
 * it. Tests then search that list or look for the picture's colours on the display. Open has to
 * come first, since the other helpers use the window it creates.
 */
#include <SDL2/SDL.h>
#include <chrono>
#include <cmath>
#include <cstdlib>
#include <epoxy/gl.h>
#include <functional>
#include <future>
#include <gtest/gtest.h>
#include <thread>

#include "platform/desktop/window/SystemWindow.h"
#include "tests/platform/desktop/VirtualDisplay.h"

namespace Desktop {
namespace {

using namespace std::chrono_literals;
using Varnis::Geometry::Rectangle;
using Varnis::Geometry::Size2D;
using Varnis::Geometry::Vector2;
using Window::Key;

// Written as 0xRRGGBB. Fill knows just these two, and any other colour would come out black.
constexpr unsigned kGround = 0x00FF00, kSquare = 0xFF0000;

// glClear keeps to the scissor box, so this paints a plain rectangle without shaders or vertices.
// OpenGL counts the box from the lower left corner.
void Fill(const Rectangle& place, unsigned colour) {
    glEnable(GL_SCISSOR_TEST);
    glScissor(place.X, place.Y, place.Width, place.Height);
    glClearColor(colour == kSquare, colour == kGround, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT);
}

class SystemWindowTest : public testing::Test {
protected:
    void Open(std::optional<Window::Screen> pretended = std::nullopt, const Size2D& size = {800, 600}) {
        window.emplace(SystemWindow::Settings{.title = "tested", .size = size, .pretended = pretended});
        // Keys go to whichever window has the focus, so a test may send them only after the
        // display has activated this one and the window itself has noticed.
        ASSERT_TRUE(Wait(
            [&] { return display.Do("search --name '^tested$' windowactivate") && window->HasFocus(); }));
    }

    // Runs frames until `isDone` returns true, for a minute at most.
    bool Wait(const std::function<bool()>& isDone) {
        // The condition is checked after a whole frame, so even one that is true at once costs a
        // frame. Tests use Wait([] { return true; }) to run a single one.
        for (const auto end = std::chrono::steady_clock::now() + 1min;
             std::chrono::steady_clock::now() < end;) {
            const std::vector<Window::Event> events = window->Poll();
            // Events pile up over all calls until a test clears the list. A later wait therefore
            // also finds what an earlier one collected.
            arrived.insert(arrived.end(), events.begin(), events.end());
            const Size2D size = window->Size();
            Fill({0, 0, size.X, size.Y}, kGround);
            // A square with half the picture's height as its side. If the picture were stretched,
            // its width and height on the display would differ.
            Fill({size.X / 4, size.Y / 4, size.Y / 2, size.Y / 2}, kSquare);
            window->Present();
            if (isDone()) return true;
            std::this_thread::sleep_for(10ms);
        }
        return false;
    }

    // Waits for an event of this kind that fits.
    template <class T>
    bool WaitFor(const std::function<bool(const T&)>& fits) {
        // Searches the whole list after each frame, so an event that came before this call counts
        // too. Clear the list first where only a new one will do.
        return Wait([&] {
            return std::any_of(arrived.begin(), arrived.end(), [&](const Window::Event& event) {
                const T* const found = std::get_if<T>(&event);
                return found != nullptr && fits(*found);
            });
        });
    }
    bool WaitForKey(Key key, bool isDown) {
        return WaitFor<Window::KeyChange>(
            [&](const auto& change) { return change.key == key && change.isDown == isDown; });
    }

    const VirtualDisplay& display = VirtualDisplay::Get();
    std::optional<SystemWindow> window;
    std::vector<Window::Event> arrived;
};

TEST_F(SystemWindowTest, NeverStretchesThePicture) {
    // Builds a condition for Wait: the picture, scaled by the smaller of the two ratios, covers
    // its share of a window of this size. A phone of 2400 by 1080 in 800 by 600 gets min(0.333,
    // 0.556), so the ground must measure 800 by 360 and the square 180 each way.
    const auto fills = [&](const Size2D& size) {
        // The size is copied because the returned condition outlives the parameter.
        return [&, size] {
            const Rectangle square = display.Find(kSquare);
            const Rectangle ground = display.Find(kGround);
            const Vector2 picture = window->Size();
            const float scale =
                std::min(static_cast<float>(size.X) / picture.X, static_cast<float>(size.Y) / picture.Y);
            // Edges may fall between pixels, so a small difference is allowed.
            const auto isNear = [](int pixels, float wanted) {
                return std::abs(static_cast<float>(pixels) - wanted) <= 1.5f;
            };
            return isNear(ground.Width, picture.X * scale) && isNear(ground.Height, picture.Y * scale) &&
                   isNear(square.Width, picture.Y * scale / 2) &&
                   isNear(square.Height, picture.Y * scale / 2);
        };
    };
    const Window::Screen phone = {.size = {2400, 1080}, .lostLeft = 60, .lostRight = 60};
    for (const auto& pretended : {std::optional<Window::Screen>(), std::optional(phone)}) {
        SCOPED_TRACE(pretended ? "phone" : "window");
        Open(pretended);
        EXPECT_TRUE(Wait(fills({800, 600})));
        ASSERT_TRUE(display.Do("search --name '^tested$' windowsize %1 500 700"));
        EXPECT_TRUE(Wait(fills({500, 700})));
        // A pretended screen keeps its size whatever the window does, while a plain window's
        // picture follows it. The safe area loses 60 on either side: 2400 - 120 = 2280.
        EXPECT_EQ(window->Size(), pretended ? Size2D(2400, 1080) : Size2D(500, 700));
        EXPECT_EQ(window->SafeArea(), pretended ? Rectangle(60, 0, 2280, 1080) : Rectangle(0, 0, 500, 700));
        window->SetFullScreen(true);
        EXPECT_TRUE(Wait(fills(VirtualDisplay::Size)));
        EXPECT_TRUE(window->IsFullScreen());
        window->SetFullScreen(false);
        EXPECT_TRUE(Wait(fills({500, 700})));
        window.reset();
    }
}

TEST_F(SystemWindowTest, FitsASmallDisplay) {
    Open(std::nullopt, {1600, 1200});
    EXPECT_TRUE(Wait([&] {
        // The colour is found only where it is really on the display. If the window reached past
        // the edge, this would be smaller than the size it reports.
        const Rectangle seen = display.Find(kGround);
        return Size2D(seen.Width, seen.Height) == window->Size();
    })) << "a part of it is out of sight";
}

TEST_F(SystemWindowTest, KeysMouseAndFocusArrive) {
    Open();
    // Button 3 is the right one and button 4 is a wheel notch upwards.
    ASSERT_TRUE(display.Do("search --name '^tested$' mousemove --window %1 100 200 click 3 click 4"));
    EXPECT_TRUE(WaitForKey(Key::MouseRight, false));
    EXPECT_TRUE(WaitFor<Window::PointerMove>(
        [](const auto& move) { return move.position == Vector2(100.5f, 399.5f); }));
    EXPECT_TRUE(WaitFor<Window::WheelTurn>([](const auto& turn) { return turn.notches == Vector2(0, 1); }));
    ASSERT_TRUE(display.Do("keydown w keyup w key Shift_R"));
    EXPECT_TRUE(WaitForKey(Key::W, true));
    EXPECT_TRUE(WaitForKey(Key::W, false));
    EXPECT_TRUE(WaitForKey(Key::RightShift, false));
    EXPECT_FALSE(window->IsMinimised());
    // Otherwise a loss of focus from the time of opening could pass for the one caused by
    // minimising.
    arrived.clear();
    ASSERT_TRUE(display.Do("search --name '^tested$' windowminimize"));
    EXPECT_TRUE(WaitFor<Window::FocusChange>([](const auto& change) { return !change.hasFocus; }));
    EXPECT_FALSE(window->HasFocus());
    EXPECT_TRUE(Wait([&] { return window->IsMinimised(); }));
}

TEST_F(SystemWindowTest, TheClickThatBringsTheFocusCounts) {
    Open();
    // With a depth of 0 the search stops at the root window, which then takes the focus away from
    // ours.
    ASSERT_TRUE(display.Do("search --maxdepth 0 --name '' windowfocus %1"));
    ASSERT_TRUE(Wait([&] { return !window->HasFocus(); }));
    ASSERT_TRUE(display.Do("search --name '^tested$' mousemove --window %1 100 200 click 1"));
    EXPECT_TRUE(Wait([&] { return window->HasFocus(); }));
    // SDL can swallow a click that gives a window the focus; this one has to arrive as a key as
    // well.
    EXPECT_TRUE(WaitForKey(Key::MouseLeft, true));
}

TEST_F(SystemWindowTest, KeysFillTheScreenAndLeaveIt) {
    Open();
    bool isFull = false;
    for (const char* const keys : {"key F11", "key alt+Return", "key alt+KP_Enter", "key F11"}) {
        // Each shortcut toggles, so the four of them enter, leave, enter and leave again, and the
        // window ends at 800 by 600.
        isFull = !isFull;
        ASSERT_TRUE(display.Do(keys));
        EXPECT_TRUE(Wait([&] { return window->IsFullScreen() == isFull; })) << keys;
        EXPECT_TRUE(
            Wait([&] { return window->Size() == (isFull ? VirtualDisplay::Size : Size2D(800, 600)); }));
    }
    const auto isEnter = [](const Window::Event& event) {
        const auto* const change = std::get_if<Window::KeyChange>(&event);
        return change && change->isDown && (change->key == Key::Return || change->key == Key::KeypadEnter);
    };
    // The list was never cleared, so this covers all the shortcuts above. Only presses are
    // forbidden; a release may come through.
    EXPECT_TRUE(std::ranges::none_of(arrived, isEnter)) << "it would tap a button";
}

TEST_F(SystemWindowTest, TheRightButtonLooksAroundPastTheEdgeOfTheScreen) {
    Open();
    // Holds the right button, makes the same move twenty times and returns the sum of the sideways
    // movement reported meanwhile.
    const auto way = [&](const std::string& moves) {
        display.Do("search --name '^tested$' mousemove --window %1 400 300 mousedown 3");
        EXPECT_TRUE(WaitForKey(Key::MouseRight, true));
        // Drops the jump to the starting point, which is no part of the way.
        arrived.clear();
        for (int i = 0; i < 20; ++i) {
            display.Do(moves);
            // One frame after each move, so that the window takes them one by one.
            Wait([] { return true; });
        }
        display.Do("mouseup 3");
        EXPECT_TRUE(WaitForKey(Key::MouseRight, false));
        float sum = 0;
        for (const Window::Event& event : std::exchange(arrived, {}))
            if (const auto* const move = std::get_if<Window::PointerMove>(&event)) sum += move->moved.X;
        return sum;
    };
    // Twenty times 100 is 2000, far more than the room to the right of the start. The sum can only
    // be reached if the edge does not stop the movement.
    EXPECT_NEAR(way("mousemove_relative 100 0"), 2000, 100);
    // The two dashes keep -100 from being read as an option.
    EXPECT_NEAR(way("mousemove_relative -- -100 0"), -2000, 100);
    // A remote screen says where the pointer is, not how far it has moved.
    EXPECT_NEAR(way("mousemove 1279 500"), 600, 400);
}

TEST_F(SystemWindowTest, NamesKeysAsTheyArePrinted) {
    Open();
    const auto layout = [&](const char* name) {
        ASSERT_EQ(std::system(("setxkbmap " + std::string(name)).c_str()), 0);
    };
    // Key::W and Key::A mean places on the keyboard. A French one has Z and Q there, while for a
    // Russian one the Latin letters are wanted, not the Cyrillic ones.
    for (const auto& [name, printed] :
         {std::pair("fr", "ZQ"), std::pair("us", "WA"), std::pair("ru", "WA")}) {
        layout(name);
        EXPECT_TRUE(Wait([&] { return window->PrintedOn(Key::W) + window->PrintedOn(Key::A) == printed; }))
            << name;
    }
    // The display is shared with other tests, which count on this layout.
    layout("us");
}

TEST_F(SystemWindowTest, TextArrivesWhileItIsTyped) {
    Open();
    const auto typed = [&] {
        std::string text;
        for (const Window::Event& event : arrived) {
            if (const auto* const part = std::get_if<Window::TextTyped>(&event)) text += part->text;
        }
        return text;
    };
    ASSERT_TRUE(display.Do("key x"));
    // Waits until this key is dealt with before typing begins. It must not count as text: the list
    // is not cleared, so an x would spoil the comparison with "Ab c" below.
    EXPECT_TRUE(WaitForKey(Key::X, false));
    window->BeginTyping({10, 10, 2, 30});
    ASSERT_TRUE(display.Do("type 'Ab c'"));
    EXPECT_TRUE(Wait([&] { return typed() == "Ab c"; })) << typed();

    // What the system reports while an input method is in use. The caret stands after two characters.
    SDL_Event event = {};
    event.type = SDL_TEXTEDITING_EXT;
    // The receiver of this kind of event has to free its text with SDL_free, so it needs a copy
    // from SDL's own allocator and not a literal.
    event.editExt.text = SDL_strdup("\U0001F600好ni hao, and more than thirty-two bytes");
    // Counts whole characters. The first takes four bytes in UTF-8 and two units in UTF-16, so
    // counting either of those would split the text too early.
    event.editExt.start = 2;
    SDL_PushEvent(&event);
    EXPECT_TRUE(WaitFor<Window::TextUnfinished>([](const auto& text) {
        return text.beforeCaret == "\U0001F600好" &&
               text.afterCaret == "ni hao, and more than thirty-two bytes";
    }));
}

TEST_F(SystemWindowTest, SharesTheClipboard) {
    Open();
    const auto run = [](const std::string& command) { return std::system(command.c_str()) == 0; };
    // xclip stays in the background to serve the text. The redirection keeps it from holding on to
    // the test's output.
    ASSERT_TRUE(run("printf '你好' | xclip -selection clipboard >/dev/null 2>&1"));
    EXPECT_TRUE(Wait([&] { return window->Clipboard() == "你好"; }));

    window->SetClipboard("再见");
    // The other program gets the clipboard only while the window runs its frames.
    const std::string read = "test \"$(timeout 50 xclip -selection clipboard -o)\" = 再见";
    // The command needs a thread of its own, since this one has to keep running frames to answer
    // it. Its timeout of 50 seconds is shorter than the minute of Wait, so the result is there
    // before Wait gives up.
    std::future<bool> other = std::async(std::launch::async, run, read);
    EXPECT_TRUE(Wait([&] { return other.wait_for(0s) == std::future_status::ready; }));
    EXPECT_TRUE(other.get());
}

TEST_F(SystemWindowTest, FingersArriveInPixelsOfThePicture) {
    Open(Window::Screen{.size = {400, 400}});  // leaves 100 pixels on each side
    SDL_Event event = {};
    event.type = SDL_FINGERDOWN;
    event.tfinger.fingerId = 7;
    // SDL gives fingers as fractions of the window, so this is (200, 150) from the top left. The
    // picture is enlarged by 1.5 and starts at x = 100, which gives x = (200 - 100) / 1.5 = 66.7
    // and y = 400 - 150 / 1.5 = 300.
    event.tfinger.x = 0.25f;
    event.tfinger.y = 0.25f;
    SDL_PushEvent(&event);
    EXPECT_TRUE(WaitFor<Window::FingerChange>([](const auto& change) {
        return change.finger == 7 && change.phase == Window::FingerPhase::Began &&
               (change.position - Vector2(200 - 400.0f / 3, 300)).Length() < 0.01f;
    }));
}

TEST_F(SystemWindowTest, GamePadsComeAndGo) {
    Open();
    const int device = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                 SDL_CONTROLLER_BUTTON_MAX, 0);
    ASSERT_GE(device, 0) << SDL_GetError();
    SDL_Joystick* const pad = SDL_JoystickOpen(device);
    // A frame in which the window can notice the new pad before its buttons change.
    Wait([] { return true; });
    SDL_JoystickSetVirtualButton(pad, SDL_CONTROLLER_BUTTON_A, SDL_PRESSED);
    // SDL's vertical axes grow downwards, so the minimum is fully up and has to arrive as (0, 1).
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_RIGHTY, SDL_JOYSTICK_AXIS_MIN);
    SDL_JoystickSetVirtualAxis(pad, SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_JOYSTICK_AXIS_MAX);
    EXPECT_TRUE(WaitForKey(Key::GameSouth, true));
    EXPECT_TRUE(WaitForKey(Key::GameLeftTrigger, true));
    EXPECT_TRUE(WaitFor<Window::StickMove>([](const auto& move) {
        return move.stick == Window::Stick::Right && move.position == Vector2(0, 1);
    }));

    // Another one that lies on the table does not change what this one does.
    arrived.clear();
    const int other = SDL_JoystickAttachVirtual(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_AXIS_MAX,
                                                SDL_CONTROLLER_BUTTON_MAX, 0);
    SDL_Joystick* const resting = SDL_JoystickOpen(other);
    Wait([] { return true; });
    // Slight values, as of a stick and a trigger that are not quite at rest: 300 of 32767 is under
    // one percent.
    SDL_JoystickSetVirtualAxis(resting, SDL_CONTROLLER_AXIS_RIGHTY, 300);
    SDL_JoystickSetVirtualAxis(resting, SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_JOYSTICK_AXIS_MIN + 300);
    // A real press as a marker: once it has arrived, the window has also had the chance to react
    // to the slight values set before it.
    SDL_JoystickSetVirtualButton(resting, SDL_CONTROLLER_BUTTON_B, SDL_PRESSED);
    EXPECT_TRUE(WaitForKey(Key::GameEast, true));
    for (const Window::Event& event : arrived) {
        const auto* const move = std::get_if<Window::StickMove>(&event);
        const auto* const change = std::get_if<Window::KeyChange>(&event);
        if (move && move->stick == Window::Stick::Right) EXPECT_EQ(move->position, Vector2(0, 1));
        // Neither a release of the first pad's keys nor a press of the second one's trigger may
        // show up.
        if (change) EXPECT_EQ(change->key, Key::GameEast);
    }
    SDL_JoystickClose(resting);
    SDL_JoystickDetachVirtual(other);
    Wait([] { return true; });

    arrived.clear();
    // The button and the trigger are still held here. The window itself has to report their
    // release, or they would stay down for good.
    SDL_JoystickDetachVirtual(device);
    EXPECT_TRUE(WaitForKey(Key::GameSouth, false));
    EXPECT_TRUE(WaitForKey(Key::GameLeftTrigger, false));
    SDL_JoystickClose(pad);
}

}  // namespace
}  // namespace Desktop
