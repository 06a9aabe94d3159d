/*
 * Builds components from short text sources and checks what they hold afterwards. A test starts
 * with a new cell, changes its nodes by hand or by selecting a page of its controller, and then
 * reads them back. The numbers a test expects can be traced to the two sources below.
 */
#include "framework/uikit/nodes/Loader.h"
#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

constexpr const char* Plus = R"(Kind: button
Size: 80 80
Controllers:
  button: up down off
Children:
  face: graph
    Size: 80 80
    On button down:
      Alpha: 0.5
)";
// Lines directly under a node are its own values, and those under "On show_add add" replace them
// on that page only. So count lies at 72 16, and at 72 0 on page add. The order of the children
// matters, because one test finds them by index.
constexpr const char* Cell = R"(Size: 320 88
Controllers:
  show_add: plain add full
Children:
  max: group
  count: text
    At: 72 16
    Size: 152 56
    Text: 12
    Style: body
    On show_add add:
      At: 72 0
      Text: 一
      English: One
  max_mark: graph
    Group: max
    Size: 10 10
  btn_add: button
    Item: plus
    At: 232 0
    Pages: show_add add
)";

class ComponentTest : public UiTest {
protected:
    void SetUp() override {
        Load({{"plus.txt", Plus}, {"cell.txt", Cell}, {"dialog/cell_2.txt", Cell}});
        cell = Show("cell");
    }
    Ref<Component> cell;
    Story story;
};

TEST_F(ComponentTest, FindsWhatItsSourceNames) {
    EXPECT_EQ(cell->Child<TextField>("count")->Text(), "12");
    // Numbers in a path are child indexes from 0. btn_add is the fourth child of the cell, hence
    // 3, and face is its first, hence 0.
    EXPECT_EQ(cell->Child("btn_add/face"), cell->Child("3/0"));
    // The Try calls leave no entry when they find nothing, so neither name is in the list expected
    // below.
    EXPECT_FALSE(cell->TryChild("CommonBg"));
    EXPECT_FALSE(cell->TryController("cell.show"));

    EXPECT_FALSE(cell->Child<Button>("btn_buy"));
    EXPECT_FALSE(cell->Child<Button>("count"));
    EXPECT_FALSE(cell->Child<Component>("btn_add")->Child("icon"));
    // The pages are 0 to 2. Selecting 7 leaves no page selected, which reads as -1, and is noted
    // like a missing name.
    cell->Controller("show_add")->Select(7);
    EXPECT_EQ(cell->Controller("show_add")->Selected(), -1);
    std::vector<std::string> missing;
    for (const auto& name : MissingNames::Take())
        missing.push_back(name.Window + " " + name.Path + " " + name.Kind);
    EXPECT_EQ(missing, (Lines{"ui://Test/cell btn_buy Button", "ui://Test/cell count Button",
                              "ui://Test/cell btn_add/icon Node", "ui://Test/cell show_add/7 page"}));
}

TEST_F(ComponentTest, PagesLendTheirValues) {
    const auto controller = cell->Controller("show_add");
    const auto count = cell->Child("count"), add = cell->Child("btn_add");
    EXPECT_FALSE(add->Shows());
    count->SetText("30");
    // The text is read during the change, so the 一 expected at the end shows that the page has
    // lent its values before listeners run. Selecting add a second time tells nothing.
    controller->OnChange().Add([&] { story.Tells(count->Text())(); });
    controller->Select("add");
    controller->Select("add");
    EXPECT_TRUE(add->Shows());
    EXPECT_EQ(count->Position(), Vector2(72, 0));
    controller->OnChange().Clear();
    // Without a page, count gets back its own values: the 30 that code has set, not the 12 of the
    // source.
    controller->Select(-1);
    EXPECT_EQ(count->Text(), "30");
    EXPECT_EQ(count->Position(), Vector2(72, 16));
    EXPECT_FALSE(add->Shows());
    // A value that code has set counts on every page.
    add->SetVisible(false);
    controller->SelectSilently(1);
    EXPECT_FALSE(add->Shows());
    EXPECT_EQ(story.Take(), Lines{"一"});
}

TEST_F(ComponentTest, AComponentCanGoWhileItShowsAPage) {
    // Page add moves count from y 16 to 0, so this runs in the middle of Select and disposes of
    // the cell there. The controller outlives it through its own reference, but ignores the next
    // Select.
    cell->Child("count")->On(Events::Moved).Add([&] {
        cell->Dispose();
        cell = nullptr;
    });
    const auto controller = cell->Controller("show_add");
    controller->Select("add");
    EXPECT_FALSE(cell);
    controller->Select("plain");
    EXPECT_EQ(controller->SelectedPage(), "add");
}

TEST_F(ComponentTest, GroupsMoveAndHideTheirMembers) {
    const auto group = cell->Child("max"), mark = cell->Child("max_mark");
    group->SetPosition({5, 6});
    EXPECT_EQ(mark->Position(), Vector2(5, 6));
    group->SetVisible(false);
    // Shows takes the group into account, while IsVisible is only the node's own setting.
    EXPECT_FALSE(mark->Shows());
    EXPECT_TRUE(mark->IsVisible());
}

TEST_F(ComponentTest, TextsOfALanguageComeWithNewComponents) {
    // The key names package, item, child, controller and page. The cell of the fixture was made
    // before these texts, so it keeps its own.
    root->Packages().SetTexts(ReadTexts(WriteTexts({{"Test/cell/count/show_add/add", "One & <all>"}})));
    const auto english = root->Packages().Create("ui://Test/cell");
    english->Controller("show_add")->Select("add");
    cell->Controller("show_add")->Select("add");
    EXPECT_EQ(english->Child("count")->Text(), "One & <all>");
    EXPECT_EQ(cell->Child("count")->Text(), "一");
    EXPECT_THROW(ReadTexts("<text"), Varnis::FormatException);
}

class CoinCell : public Component {
public:
    Ref<TextField> Count;

private:
    void Constructed() override { Count = Child<TextField>("count"); }
};

TEST_F(ComponentTest, ClassesAreMadeWhereverTheirItemAppears) {
    root->Packages().Bind<CoinCell>("ui://Test/cell");
    EXPECT_EQ(root->Packages().Create("ui://Test/cell").Cast<CoinCell>()->Count->Text(), "12");
    // The address may leave out the folder.
    root->Packages().Bind<CoinCell>("ui://Test/cell_2");
    EXPECT_TRUE(root->Packages().Create("ui://Test/dialog/cell_2").As<CoinCell>());
    // If a component is bound where a button should be, that is logged as an error, and the button still
    // works.
    root->Packages().Bind<CoinCell>("ui://Test/plus");
    EXPECT_TRUE(root->Packages().Create("ui://Test/cell")->Child<Button>("btn_add"));
}

TEST_F(ComponentTest, NodesOfAPackageAreCounted) {
    // The cell, its four children and the face inside btn_add make 6.
    EXPECT_EQ(root->Packages().NodesLeft("Test"), 6);
    root->Packages().Remove("Test");
    // This reference keeps one node alive after the cell is disposed of, hence the 1 below.
    const Ref<Node> add = cell->Child("btn_add");
    root->RemoveChild(cell, true);
    cell = nullptr;
    EXPECT_EQ(root->Packages().NodesLeft("Test"), 1);
    EXPECT_FALSE(root->Packages().Create("ui://Test/cell"));
}

}  // namespace
}  // namespace Kui
