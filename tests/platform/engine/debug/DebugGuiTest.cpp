/*
 * Drives the debug GUI through a scripted window and checks what is clicked, scrolled, drawn and
 * passed on to the game. The input is queued on the window first, and the next frame hands it to
 * the GUI, which calls Draw. Draw records clicks, visible rows and press counts in the fixture,
 * where the tests read them. Places are written from the top left and are turned over by Up, since
 * the window counts from the bottom.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/platform/fonts/SmallFont.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;
using Rectangle = DebugGui::Rectangle;
using Window::FingerPhase;
using Window::Key;

// A window in the upper half of the screen. It contains a scroll view with 1,000 rows.
class DebugGuiTest : public testing::Test {
protected:
    // The length matters for counting presses: ten of these frames make half a second.
    void Frame() { application.Loop().Step(50ms); }
    // Positions count from the top left here, as in debug windows.
    static Vector2 Up(const Vector2& place) { return {place.X, 600 - place.Y}; }
    void Tap(const Vector2& place) {
        window->Tap(Up(place));
        Frame();
    }
    // Press counts are recorded even while the window is hidden, so they can be tested without it.
    void Draw(DebugGui& gui) {
        for (const DebugGui::Press& press : gui.Presses()) counts.push_back(press.Count);
        if (!isShown) return;
        gui.Window({0, 0, 800, 300}, "Rows", [&] {
            // The view shows 100 of 30,000 units. The GUI changes `scrolled` itself, and `seen` is
            // the visible part in the coordinates of the rows.
            gui.ScrollView({100, 100, 500, 100}, scrolled, {480, 30 * 1000}, [&](const Rectangle& seen) {
                rowsInView = 0;
                for (int row = 0; row < 1000; ++row) {
                    const Rectangle area(0, 30.0f * static_cast<float>(row), 480, 30);
                    // Adds 1 for a row that is at least partly visible and 0 for the others.
                    rowsInView += area.Intersects(seen);
                    if (gui.Button(area, "row")) clicked.push_back(row);
                }
            });
        });
    }

    const std::shared_ptr<Window::ScriptedWindow> window =
        std::make_shared<Window::ScriptedWindow>(Window::Screen{.size = {800, 600}});
    Application application{{.window = window}};
    bool isShown = true;
    Vector2 scrolled;
    int rowsInView = 0;
    std::vector<int> clicked;
    std::vector<int> counts;
    // Comes last because its callback uses the members above. It is also the first to end, before
    // the application.
    const Varnis::Subscription pass = application.DebugGui().OnPass([this](DebugGui& gui) { Draw(gui); });
};

TEST_F(DebugGuiTest, ButtonsInAViewAreClickedWhereOneSeesThem) {
    Frame();
    // The view begins at 100, so this is 35 within the rows, and row 1 reaches from 30 to 60. The
    // next two taps lie just above and just below the view and must hit nothing.
    Tap({150, 100 + 35});
    Tap({150, 99});
    Tap({150, 201});
    EXPECT_EQ(clicked, std::vector{1});
    // Rows 0 to 3 begin at 0, 30, 60 and 90, so all four reach into the 100 visible units.
    EXPECT_EQ(rowsInView, 4);
    const std::size_t points = application.DebugGui().Picture().Points.size();
    EXPECT_LT(points, 60u) << "Only the rows in view are drawn";

    window->MovePointer(Up({150, 150}));
    window->Arrive(Window::WheelTurn{{0, -1}});
    Frame();
    EXPECT_EQ(scrolled.Y, 60);
    // With 60 scrolled away, the top edge of the view shows the top edge of row 2. Both edges
    // belong to the area they begin.
    Tap({150, 100});
    EXPECT_EQ(clicked, (std::vector{1, 2}));

    // Dragging does not click a button, and the view stops at its end.
    window->Touch(Up({150, 190}), FingerPhase::Began);
    // The finger moves up by 80, which adds to the 60 from the wheel and gives 140.
    window->Touch(Up({150, 110}), FingerPhase::Moved);
    window->Touch(Up({150, 110}), FingerPhase::Ended);
    Frame();
    EXPECT_EQ(scrolled.Y, 140);
    window->Arrive(Window::WheelTurn{{0, -1e6f}});
    Frame();
    EXPECT_EQ(scrolled.Y, 30 * 1000 - 100);
    EXPECT_EQ(clicked.size(), 2u);
}

TEST_F(DebugGuiTest, WhatLiesBelowAWindowFeelsNothing) {
    const Input& input = application.Input();
    Frame();
    window->MovePointer(Up({10, 10}));
    window->Press(Key::MouseLeft);
    window->Arrive(Window::WheelTurn{{0, 1}});
    window->Touch(Up({20, 20}), FingerPhase::Began);
    Frame();
    EXPECT_TRUE(input.Arrived().empty());

    // A touch or a press belongs to the side on which it began, even if it ends on the other one.
    window->MovePointer(Up({10, 500}));
    window->Release(Key::MouseLeft);
    window->Touch(Up({20, 500}), FingerPhase::Ended);
    Frame();
    EXPECT_TRUE(input.Arrived().empty());
    window->MovePointer(Up({20, 500}));
    window->Press(Key::MouseLeft);
    window->MovePointer(Up({20, 20}));
    window->Release(Key::MouseLeft);
    Frame();
    // Two moves, a press and a release: all of them reach the game, although the last two happen
    // over the window.
    EXPECT_EQ(input.Arrived().size(), 4u);
    EXPECT_TRUE(clicked.empty());

    window->Press(Key::A);
    Frame();
    EXPECT_TRUE(input.IsHeld(Key::A)) << "Keys belong to nobody's place";
    // A frame has to pass without the window, after which the same place belongs to the game.
    isShown = false;
    Frame();
    window->Click(Up({20, 20}));
    Frame();
    EXPECT_TRUE(input.WentDown(Key::MouseLeft));
}

TEST_F(DebugGuiTest, TheUpperOneOfTwoWindowsIsClicked) {
    bool isClicked = false;
    const Varnis::Subscription upper = application.DebugGui().OnPass([&](DebugGui& gui) {
        gui.Window({0, 0, 200, 300}, "Upper", [&] {
            if (gui.Button({150, 130, 40, 10}, "")) isClicked = true;
        });
    });
    Frame();
    // Both windows have a button here, and the upper one takes the click. At 110 the upper window
    // has no button but still covers row 1. At 210 it has ended, and row 1 is hit.
    Tap({160, 135});
    Tap({110, 135});
    EXPECT_TRUE(isClicked);
    EXPECT_TRUE(clicked.empty());
    Tap({210, 135});
    EXPECT_EQ(clicked, std::vector{1});
}

TEST_F(DebugGuiTest, TextsBreakAtTheWidthOfTheirAreaAndAreWrittenAsFarAsOneSeesThem) {
    const auto font = std::make_shared<FontAsset>(Fonts::ReadFont(Fonts::SmallFontBytes()));
    application.DebugGui().SetFont(font);
    isShown = false;
    std::string text = "one two three four";
    float wide = 0, narrow = 0;
    const Varnis::Subscription texts = application.DebugGui().OnPass([&](DebugGui& gui) {
        wide = gui.HeightOf(text, 700);
        narrow = gui.HeightOf(text, 90);
        gui.Window({0, 0, 800, 200}, "", [&] { gui.TextArea({0, 20, 700, 150}, text); });
    });
    Frame();
    // The narrow width must force at least one break, so the text is at least about twice as high.
    EXPECT_GE(narrow, 2 * wide - 12);
    const std::size_t points = application.DebugGui().Picture().Points.size();
    EXPECT_GE(points, 4 * text.find_last_not_of(' ')) << "A square for each letter";
    // The callback refers to `text`, so the next frame draws the longer one. Its points may grow
    // by less than six lines of four letters with four points each.
    for (int i = 0; i < 1000; ++i) text += "\nfive";
    Frame();
    EXPECT_LT(application.DebugGui().Picture().Points.size(), points + 4 * 4 * 6);
}

TEST_F(DebugGuiTest, CountsQuickPressesAtOnePlace) {
    isShown = false;
    Frame();
    Tap({100, 400});
    Tap({110, 410});
    Tap({400, 400});
    Tap({400, 400});
    // Half a second passes, after which a press at the same place counts as the first again.
    for (int i = 0; i < 10; ++i) Frame();
    Tap({400, 400});
    // A tap and a click within one frame are still counted one by one, and they continue the same
    // series as 2 and 3.
    window->Tap(Up({400, 400}));
    window->Click(Up({400, 400}));
    Frame();
    EXPECT_EQ(counts, (std::vector{1, 2, 1, 2, 1, 2, 3}));
}

}  // namespace
}  // namespace Engine
