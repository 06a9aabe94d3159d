/*
 * Checks a combo box from opening its panel to the chosen entry: what the title shows, when a
 * change is announced, and where the panel stands. SetUp loads the layouts given here as text,
 * shows the window and fills the box with eight entries. The tests then act through taps and keys
 * of the player or through direct calls, and read the announced changes from story.
 */
#include "framework/uikit/nodes/ComboBox.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Box = R"(Kind: combo
Size: 300 80
Panel: panel
Controllers:
  button: up selected
Children:
  title: text
    Size: 300 80
    Text: 2
    Style: body
)";
// The list leaves 10 units free above and below. As it keeps its distance to all four sides, these
// 20 units remain when the panel is resized.
constexpr const char* Panel = R"(Size: 300 100
Children:
  list: list
    At: 0 10
    Size: 300 80
    Row: entry
    Stretches: yes
    Keep: left right top bottom
)";
constexpr const char* Entry = R"(Kind: button
Size: 300 80
Children:
  title: text
    Size: 300 80
    Style: body
)";
constexpr const char* Wnd = R"(Size: 1920 1080
Children:
  place: combo
    Item: box
    At: 100 100
    Text: 一
    English: One
)";

class ComboBoxTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"entry.txt", Entry}, {"panel.txt", Panel}, {"box.txt", Box}, {"Wnd.txt", Wnd}});
        window = Show("Wnd");
        place = window->Child<ComboBox>("place");
        // Added before the entries are set, so a change announced by SetEntries would be recorded
        // as well.
        place->On(Events::Changed).Add([&] { story.Tells(place->Text())(); });
        place->SetEntries({"0", "1", "2", "3", "4", "5", "6", "7"});
    }
    // What the title displays. This differs from the text of the box, which is empty while nothing
    // is chosen and the title shows the text from the layout.
    std::string Shown() const { return place->Child("title")->Text(); }

    Ref<Component> window;
    Ref<ComboBox> place;
    Story story;
};

TEST_F(ComboBoxTest, ATapChoosesAnEntry) {
    EXPECT_EQ(Shown(), "一");
    EXPECT_EQ(place->Text(), "");
    player.Tap("place");
    EXPECT_TRUE(place->IsOpen());
    player.Tap("place_panel/panel/list/2");
    EXPECT_FALSE(place->IsOpen());
    EXPECT_EQ(Shown(), "2");
    EXPECT_EQ(place->Chosen(), 2);
    // Neither the same entry again nor a tap beside the panel is a change.
    player.Tap("place");
    player.Tap("place_panel/panel/list/2");
    player.Tap("place");
    player.TapAt({1500, 900});
    EXPECT_FALSE(place->IsOpen());
    EXPECT_EQ(story.Take(), Lines{"2"});
}

TEST_F(ComboBoxTest, TheKeyboardChooses) {
    using enum ::Window::Key;
    place->SetPosition({800, 0});
    // Tab focuses the box, Return opens it, two steps down lead from entry 0 to entry 2, and
    // Return chooses that.
    for (const auto key : {Tab, Return, Down, Down, Return}) player.Strike(key);
    EXPECT_EQ(story.Take(), Lines{"2"});
    EXPECT_EQ(root->Focus(), place);
    player.Strike(Return);
    player.Strike(Escape);
    EXPECT_FALSE(place->IsOpen());
    EXPECT_EQ(place->Chosen(), 2);
}

TEST_F(ComboBoxTest, CodeChoosesSilently) {
    const auto box = Show("box").Cast<ComboBox>();
    box->SetEntries({"1"});
    // The title keeps the "2" of its layout, although that is no entry, because nothing has been
    // chosen.
    EXPECT_EQ(box->Child("title")->Text(), "2");
    box->Dispose();
    place->Choose(7);
    EXPECT_EQ(place->Text(), "7");
    place->SetEntries({"12"});
    // New entries drop the old choice, and the title falls back to the text from the window.
    EXPECT_EQ(place->Chosen(), -1);
    EXPECT_EQ(Shown(), "一");
    EXPECT_EQ(story.Take(), Lines{});
}

TEST_F(ComboBoxTest, ThePanelStandsWhereThereIsRoom) {
    place->Choose(7);
    // Below a box at 900 with a height of 80, a screen of 1080 leaves 100 units. The panel needs
    // 500, so it has to stand above.
    for (const auto& [top, isBelow] : {std::pair{100.0f, true}, {900.0f, false}}) {
        place->SetPosition({100, top});
        place->SetSize({400, 80});
        place->Open();
        const Ref<Node> panel = player.Find("place_panel/panel");
        const Vector2 corner = panel->ToScreen(Vector2());
        EXPECT_EQ(corner.X, 100);
        // The width follows the box. The height is six rows of 80 plus the 20 units around the
        // list; the other two entries need scrolling.
        EXPECT_EQ(panel->Size(), Vector2(400, 500));
        EXPECT_EQ(player.Find("place_panel/panel/list")->Size(), Vector2(400, 480));
        EXPECT_EQ(corner.Y > top, isBelow);
        EXPECT_EQ(player.Find("place_panel/panel/list").Cast<List>()->RowAt(7)->Size().X, 400);
        place->Close();
    }
}

TEST_F(ComboBoxTest, ThePanelStaysAtItsBoxWhenTheScreenChanges) {
    // The box moves in answer to the new screen size, so the panel has to be placed by where the
    // box is afterwards.
    const auto moved = root->On(Events::Resized).Subscribe([&] { place->SetPosition({500, 300}); });
    place->Open();
    const Ref<Node> panel = player.Find("place_panel/panel");
    const Vector2 size = panel->Size(), way = panel->ToScreen(Vector2()) - place->ToScreen(Vector2());
    root->SetScreen({.size = {2400, 1080}});
    EXPECT_EQ(panel->ToScreen(Vector2()) - Vector2(500, 300), way);
    EXPECT_EQ(panel->Size(), size);
}

TEST_F(ComboBoxTest, ThePanelGoesWithItsBox) {
    place->Open();
    // Only the window is removed. A count of 0 shows that the open panel has not stayed behind at
    // the root.
    root->RemoveChild(window, true);
    EXPECT_EQ(root->ChildCount(), 0);
}

}  // namespace
}  // namespace Kui
