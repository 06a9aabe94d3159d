/*
 * Checks lists from the window described below: where rows stand, which objects show them, how
 * they are filled, scrolled and selected. SetCount leads to the OnRender listeners, which fill
 * each row by its number. A plain list keeps an object per row, a virtual one reuses a few objects
 * for the rows near the view, so tests go by row numbers and ask RowAt again after scrolling.
 * SetVirtual is called before SetCount throughout.
 */
#include "framework/uikit/lists/List.h"
#include "framework/uikit/lists/Scroller.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

// Rows are 100 high, and with the gap of 10 used below they start 110 apart. Many of the expected
// numbers rest on this.
constexpr const char* Row = R"(Kind: button
Size: 300 100
Controllers:
  button: up down selected
Children:
  face: graph
    Size: 300 100
    Keep: left right
  title: text
    Size: 300 50
    Style: body
  more: button
    Item: more
    At: 200 0
)";
// The margin of the first list puts 5 above its first row and 5 below its last one. The list
// called line is tied to the controller tabs, and its rows come from the source.
constexpr const char* Wnd = R"(Size: 1920 1080
Controllers:
  tabs: shop bag mail
Children:
  rows: list
    Size: 300 400
    Row: row
    Gap: 0 10
    Margin: 0 5 0 5
  grid: list
    At: 400 0
    Size: 1000 250
    Row: row
    Layout: grid
    Gap: 20 10
    Choice: several
  line: list
    At: 0 500
    Size: 700 100
    Row: row
    Layout: row
    Gap: 10
    Selects: tabs
    Rows:
      shop:
        Text: 一
        English: Shop
      bag:
        Text: 12
  wide: list
    At: 0 700
    Size: 700 300
    Row: row
    Stretches: yes
    Align: centre
    Scrolls: no
)";

class ListTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"more.txt", "Kind: button\nSize: 50 50\n"}, {"row.txt", Row}, {"Wnd.txt", Wnd}});
        window = Show("Wnd");
        rows = window->Child<List>("rows");
        grid = window->Child<List>("grid");
        line = window->Child<List>("line");
    }
    // Writes the number of each row into it, and notes the row.
    void Number(const Ref<List>& list) {
        list->OnRender().Add([&](int index, const Ref<Component>& row) {
            row->SetText(std::to_string(index));
            filled.push_back(index);
        });
    }
    static std::string TextsIn(const List& list) {
        std::string texts;
        for (const Ref<Node>& row : list.Children()) texts += row->Text() + " ";
        return texts;
    }
    static Vector2 End(const Node& row) { return row.Position() + row.Size(); }

    Ref<Component> window;
    Ref<List> rows, grid, line;
    // Row numbers in the order in which they were filled, repeats included. Tests clear it to look
    // at a later round alone.
    std::vector<int> filled;
    // Collects what listeners tell, so that their order can be compared. Take also empties it.
    Story story;
};

// ---- Rows

TEST_F(ListTest, APlainListHasAnObjectForEachRow) {
    // The list is taken out of its window first, so that it has to work without a parent, too.
    window->RemoveChild(rows);
    Number(rows);
    rows->SetCount(7);
    EXPECT_EQ(TextsIn(*rows), "0 1 2 3 4 5 6 ");
    const Ref<Node> first = rows->ChildAt(0);
    filled.clear();
    rows->SetCount(2);
    rows->SetCount(2);
    // Setting the same count again fills the rows again, which is how a caller refreshes them.
    EXPECT_EQ(filled, (std::vector{0, 1, 0, 1}));
    EXPECT_EQ(rows->ChildAt(0), first);
    // The second row starts after the margin, one row and one gap: 5 + 100 + 10 = 115.
    EXPECT_EQ(rows->ChildAt(1)->Position(), Vector2(0, 115));
    // A hidden row keeps its number, but takes no room.
    first->SetVisible(false);
    EXPECT_EQ(rows->ChildAt(1)->Position(), Vector2(0, 5));
    // A new row reuses an object that was removed.
    const int left = root->Packages().NodesLeft("Test");
    rows->SetCount(3);
    EXPECT_EQ(rows->ChildAt(2)->Position(), Vector2(0, 115));
    EXPECT_EQ(root->Packages().NodesLeft("Test"), left);
}

TEST_F(ListTest, AVirtualListHasObjectsForTheRowsInView) {
    Number(rows);
    rows->SetVirtual();
    rows->SetCount(10000);
    // Row 3 starts at 5 + 3 * 110 = 335, inside the height of 400. Row 4 would start at 445.
    EXPECT_EQ(TextsIn(*rows), "0 1 2 3 ");
    const int left = root->Packages().NodesLeft("Test");
    rows->Scrolling()->ScrollTo({0, 1000});
    // Row 8 ends at 985, above the view from 1000 to 1400, and row 12 starts at 1325. From 950 on,
    // row 8 is in view again.
    EXPECT_EQ(TextsIn(*rows), "9 10 11 12 ");
    rows->Scrolling()->ScrollTo({0, 950});
    EXPECT_EQ(TextsIn(*rows), "8 9 10 11 12 ");
    rows->Scrolling()->ScrollToShare({0, 1});
    EXPECT_EQ(TextsIn(*rows), "9995 9996 9997 9998 9999 ");
    // The last row ends 5 before the end of the content, which is the lower margin.
    EXPECT_EQ(End(*rows->RowAt(9999)).Y, rows->ContentSize().Y - 5);
    EXPECT_FALSE(rows->RowAt(0));
    // Any node inside a row leads to the number of that row, here a button in it.
    EXPECT_EQ(rows->IndexOfRow(*rows->RowAt(9998)->Child("more")), 9998);
    // Having gone through 10000 rows may add at most 6 to the count, so the objects have to be
    // reused.
    EXPECT_LE(root->Packages().NodesLeft("Test"), left + 6);
    rows->SetCount(3);
    EXPECT_EQ(TextsIn(*rows), "0 1 2 ");
    // Three rows need 330 of the 400 units, so there is nothing left to scroll and the place
    // returns to the start.
    EXPECT_EQ(rows->Scrolling()->Place(), Vector2());
}

TEST_F(ListTest, ARowOfAVirtualListCanGo) {
    Number(rows);
    rows->SetVirtual();
    rows->SetCount(20);
    // Disposing the object does not remove the row: its number still counts, so the list gets
    // another object for it.
    rows->RowAt(1)->Dispose();
    EXPECT_EQ(TextsIn(*rows), "0 1 2 3 ");
    // A finger keeps scrolling, even if the row that it touched first is reused for another row.
    rows->Scrolling()->ScrollTo({0, 1700});
    const auto finger = [&](::Window::FingerPhase phase, float y) { player.Touch(phase, {150, y}); };
    finger(::Window::FingerPhase::Began, 150);
    for (int y = 150; y > -400; y -= 25) finger(::Window::FingerPhase::Moved, static_cast<float>(y));
    EXPECT_TRUE(root->Touches().TargetOf(1));
    // Twenty rows take 2200 units, so scrolling ends at 1800, where the share is 1. The finger
    // goes 525 up from 1700, which pulls the list beyond its end.
    EXPECT_GT(rows->Scrolling()->Share().Y, 1);
}

TEST_F(ListTest, RowsStandInColumnsLinesAndGrids) {
    grid->SetCount(5);
    // Three rows of 300 with gaps of 20 fit into 1000, so row 2 is the third at 2 * 320 = 640, and
    // row 4 is the second of the next line.
    EXPECT_EQ(grid->RowAt(2)->Position(), Vector2(640, 0));
    EXPECT_EQ(grid->RowAt(4)->Position(), Vector2(320, 110));
    grid->SetSize({640, 250});
    // A width of 640 has room for two rows, which puts row 4 at the start of the third line, 2 *
    // 110 down.
    EXPECT_EQ(grid->RowAt(4)->Position(), Vector2(0, 220));
    line->SetCount(3);
    EXPECT_EQ(line->RowAt(2)->Position(), Vector2(620, 0));
    // Three rows and two gaps take 920, which is 220 more than the width of 700.
    EXPECT_EQ(line->Scrolling()->Range(), Vector2(220, 0));
    const auto wide = window->Child<List>("wide");
    wide->SetCount(1);
    // The row is centred down, (300 - 100) / 2 = 100, and stretched across, so it starts at 0.
    EXPECT_EQ(wide->RowAt(0)->Position(), Vector2(0, 100));
    wide->SetSize({900, 100});
    EXPECT_EQ(wide->RowAt(0)->Child("face")->Size(), Vector2(900, 100));
}

TEST_F(ListTest, TakesTheSizeOfSoManyRows) {
    rows->SetVirtual();
    rows->FitTo(2);
    // Two rows, a gap and both margins: 200 + 10 + 5 + 5 = 220. The number asked for counts, not
    // the number of rows in the list, which is still 0.
    EXPECT_EQ(rows->Size(), Vector2(300, 220));
    rows->SetCount(1);
    rows->FitTo(3);
    EXPECT_EQ(rows->Size(), Vector2(300, 330));
    grid->FitTo(4);
    // Four rows in lines of three need two lines, 100 + 10 + 100. The width stays.
    EXPECT_EQ(grid->Size(), Vector2(1000, 210));
}

TEST_F(ListTest, TheSourceGivesRowsWithNames) {
    // The new texts do not reach rows that exist already. A window created afterwards takes them,
    // by a key made of package, item, list and row name.
    root->Packages().SetTexts({{"Test/Wnd/line/shop", "Shop"}});
    EXPECT_EQ(TextsIn(*line), "一 12 ");
    EXPECT_EQ(root->Packages().Create("ui://Test/Wnd")->Child("line/shop")->Text(), "Shop");
}

// ---- Who fills rows

TEST_F(ListTest, WhoFillsARowCanSetTheCountAgain) {
    Number(rows);
    rows->SetVirtual();
    rows->OnRender().Add([&](int index, const Ref<Component>&) {
        if (index == 1 && rows->Count() == 3) rows->SetCount(2);
    });
    rows->SetCount(3);
    // A count set while rows are being filled waits for the end of the round: row 2 is still
    // filled, then a second round fills the two that remain.
    EXPECT_EQ(filled, (std::vector{0, 1, 2, 0, 1}));
    // A listener that always sets the count again would never end, so the list stops it.
    rows->OnRender().Add([&](int, const Ref<Component>&) { rows->SetCount(4); });
    rows->SetCount(4);
    EXPECT_EQ(rows->ChildCount(), 4);
}

TEST_F(ListTest, OneThatFailsLeavesTheOthers) {
    // This listener is added before the one that writes the numbers, so its exception must not
    // stop the listeners after it, nor the rows after it.
    rows->OnRender().Add([](int, const Ref<Component>&) { throw Varnis::InvalidOperationException("sold"); });
    Number(rows);
    rows->SetCount(2);
    EXPECT_EQ(TextsIn(*rows), "0 1 ");
}

TEST_F(ListTest, WhoFillsARowCanCloseTheWindow) {
    rows->OnRender().Add([&](int index, const Ref<Component>&) {
        // The window goes while its list is in the middle of filling. The fixture still holds the
        // list, so its children can be counted afterwards.
        if (index == 1) window->Dispose();
    });
    rows->SetVirtual();
    rows->SetCount(9);
    EXPECT_EQ(rows->ChildCount(), 0);
}

// A task may add a listener after its window was closed. That must not keep the list alive.
TEST_F(ListTest, ADisposedListIsNotKeptByWhoeverComesLater) {
    const Ref<Controller> tabs = window->Controller("tabs");
    // The listeners below hold the list themselves. If a disposed list or its controller stored
    // them, they would keep each other alive and the count would not reach 0.
    std::exchange(window, nullptr)->Dispose();
    rows->OnRender().Add([rows = rows](int, const Ref<Component>&) {});
    tabs->OnChange().Add([rows = rows, tabs] {});
    rows = grid = line = nullptr;
    EXPECT_EQ(root->Packages().NodesLeft("Test"), 0);
}

// Rows change their heights when they are filled, as chat messages do.
class ChangingRowsTest : public ListTest {
protected:
    void SetUp() override {
        ListTest::SetUp();
        Renew();
    }
    // Shows a new list, which does not know the heights of its rows yet.
    void Renew() {
        window->Dispose();
        window = Show("Wnd");
        rows = window->Child<List>("rows");
        rows->OnRender().Add([](int index, const Ref<Component>& row) {
            // Heights run from 40 to 239: row 1 gets 40 + 37 = 77, row 59 gets 40 + 2183 % 200 =
            // 223. Guessing from the rows seen so far is therefore wrong for most others.
            row->SetSize({300, 40 + static_cast<float>(index * 37 % 200)});
        });
        rows->SetVirtual();
        rows->SetCount(60);
    }
    // Needs a row that has an object now, since RowAt gives nothing for the others.
    float TopOf(int index) const { return rows->RowAt(index)->ToScreen(Vector2()).Y; }
};

TEST_F(ChangingRowsTest, ScrollsToTheEndOfTheLastOne) {
    for (const bool moves : {false, true}) {
        Renew();
        rows->ScrollToRow(59, moves);
        player.Wait(1);
        ASSERT_TRUE(rows->RowAt(59));
        // The end of the row lies at the height of 400 less the margin of 5, whether the list
        // jumps or moves there.
        EXPECT_NEAR(TopOf(59) + rows->RowAt(59)->Size().Y, 395, 0.1) << moves;
    }
}

TEST_F(ChangingRowsTest, WhatOneSeesStaysWhileOthersGetTheirSizesAboveIt) {
    // Starting at the end means that rows above come into view for the first time, and get their
    // real heights, while the finger pulls down.
    rows->Scrolling()->ScrollToShare({0, 1});
    const auto finger = [&](::Window::FingerPhase phase, float y) { player.Touch(phase, {150, y}); };
    finger(::Window::FingerPhase::Began, 20);
    finger(::Window::FingerPhase::Moved, 40);
    bool isHeld = true;
    // The flag keeps the loop going while the finger is down. After that the list runs on until it
    // rests.
    for (int i = 1; rows->Scrolling()->IsMoving() || isHeld; ++i) {
        const int row = rows->IndexOfRow(*rows->ChildAt(0));
        const float before = TopOf(row);
        if (i < 20)
            finger(::Window::FingerPhase::Moved, 40 + 30 * static_cast<float>(i));
        else if (std::exchange(isHeld, false))
            finger(::Window::FingerPhase::Ended, 610);
        root->Step(0.016, 0.016);
        // The row may have left the view in this step and then has no place to compare.
        if (!rows->RowAt(row)) continue;
        // While held, the row must follow the finger by exactly 30 per step. Once released it may
        // slow down, but must not jump back or faster than 35.
        if (isHeld) EXPECT_NEAR(TopOf(row), before + 30, 0.1) << row;
        EXPECT_GE(TopOf(row), before - 0.1) << row;
        EXPECT_LE(TopOf(row), before + 35) << row;
    }
    EXPECT_LT(rows->IndexOfRow(*rows->ChildAt(0)), 53);
}

TEST_F(ListTest, ARowCanComeFirst) {
    rows->SetVirtual();
    rows->SetCount(50);
    // The last argument puts the row at the top of the view, even if it could be seen already.
    rows->ScrollToRow(20, false, true);
    EXPECT_EQ(rows->RowAt(20)->ToScreen(Vector2()).Y, 0);
    // Without that argument a row in full view causes no scrolling. Row 24 starts 440 below row
    // 20, so the list moves until it ends at 400 and starts at 300.
    rows->ScrollToRow(21);
    EXPECT_EQ(rows->RowAt(20)->ToScreen(Vector2()).Y, 0);
    rows->ScrollToRow(24);
    EXPECT_EQ(rows->RowAt(24)->ToScreen(Vector2()).Y, 300);
    rows->ScrollToRow(49, false, true);
    // The last row cannot come to the top, because the list stops at its end.
    EXPECT_EQ(rows->Scrolling()->Share(), Vector2(0, 1));
}

// ---- Selection

TEST_F(ListTest, ATapSelectsThenTells) {
    rows->SetVirtual();
    rows->SetCount(20);
    rows->On(Events::RowClick).Add([&](const Ref<EventContext>& context) {
        const auto row = std::any_cast<Ref<Component>>(context->Value());
        // Notes the selection beside the clicked row: equal numbers prove that the row was
        // selected before the listeners heard of it.
        story.Tells(std::to_string(rows->Selected()) + " " + std::to_string(rows->IndexOfRow(*row)))();
    });
    rows->ScrollToRow(10, false, true);
    // The list does not depend on the listeners of a row.
    rows->RowAt(11)->OnClick().Clear();
    player.Tap(rows->RowAt(11));
    // A tap on a button inside a row counts for the row as well.
    player.Tap(rows->RowAt(12)->Child("more"));
    rows->RowAt(10).Cast<Button>()->Click();
    EXPECT_EQ(story.Take(), (Lines{"11 11", "12 12", "10 10"}));
    // The selection belongs to the number of the row, not to the object that shows it.
    rows->ScrollToRow(0);
    for (const Ref<Node>& row : rows->Children()) EXPECT_FALSE(row.Cast<Button>()->IsSelected());
    rows->SetCount(0);
    rows->SetCount(15);
    // The selected number outlives an empty list and a smaller count, as long as the row exists
    // again.
    EXPECT_EQ(rows->Selected(), 10);
    rows->ScrollToRow(10);
    EXPECT_TRUE(rows->RowAt(10).Cast<Button>()->IsSelected());
    rows->Select(-1);
    EXPECT_FALSE(rows->RowAt(10).Cast<Button>()->IsSelected());
    // Selecting from code, here nothing with -1, tells no RowClick.
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(ListTest, SeveralRowsCanBeSelected) {
    grid->SetCount(5);
    // Each tap turns a row on or off, so the second tap on 3 takes it out. The rest comes back in
    // rising order, not in the order of the taps.
    for (const int index : {3, 1, 4, 3}) player.Tap(grid->RowAt(index));
    EXPECT_EQ(std::vector(grid->AllSelected().begin(), grid->AllSelected().end()), (std::vector{1, 4}));
    grid->SetSelected(1, false);
    EXPECT_EQ(grid->Selected(), 4);
    EXPECT_FALSE(grid->RowAt(1).Cast<Button>()->IsSelected());
}

TEST_F(ListTest, APageFollowsTheSelectedRow) {
    const auto tabs = window->Controller("tabs");
    EXPECT_EQ(line->Selected(), 0);
    tabs->OnChange().Add([&] { story.Tells("page " + std::to_string(line->Selected()))(); });
    line->On(Events::RowClick).Add([&] { story.Tells("row " + tabs->SelectedPage())(); });
    player.Tap("line/bag");
    // The page has changed before RowClick is told, so a listener for the click finds the new
    // page.
    EXPECT_EQ(story.Take(), (Lines{"page 1", "row bag"}));
    tabs->Select("shop");
    EXPECT_TRUE(line->Child<Button>("shop")->IsSelected());
    // The tie works both ways: the page selects the row, and a list without a selection leaves the
    // controller without a page.
    line->Select(-1);
    EXPECT_EQ(tabs->Selected(), -1);
}

}  // namespace
}  // namespace Kui
