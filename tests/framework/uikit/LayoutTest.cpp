/*
 * Checks where nodes stand and how large they are once the screen, a parent, a followed node or
 * their own properties change. Most tests build loose nodes with Make, change one of them and read
 * the result at once, without waiting for a frame. The last test loads a described window instead,
 * because the distances to keep are written in its source.
 */
#include <limits>

#include "tests/framework/uikit/UiTest.h"

namespace Kui {
namespace {

class LayoutTest : public UiTest {
protected:
    static Ref<Component> Make(const std::string& name, const Vector2& position, const Vector2& size) {
        const auto node = MakeRef<Component>();
        node->SetName(name);
        node->SetPosition(position);
        node->SetSize(size);
        return node;
    }
    // Joins the names without a separator, so that one string shows the order of the children.
    // This stays readable as long as the names are single letters.
    static std::string NamesIn(const Component& component) {
        std::string names;
        for (const Ref<Node>& child : component.Children()) names += child->Name();
        return names;
    }
};

TEST_F(LayoutTest, TheRootHasRoomForTheDesignOnEveryScreen) {
    // The 90 units lost on the left move the safe area and narrow it, 2400 - 90 = 2310, while the
    // root keeps the full size.
    root->SetScreen({.size = {2400, 1080}, .lostLeft = 90});
    EXPECT_EQ(root->Size(), Vector2(2400, 1080));
    EXPECT_EQ(root->SafeArea(), Rectangle(90, 0, 2310, 1080));
    root->SetScreen({.size = {960, 720}});
    // At a scale of 0.5 the root measures 960 / 0.5 = 1920 by 720 / 0.5 = 1440.
    EXPECT_EQ(root->ContentScale(), 0.5f);
    EXPECT_EQ(root->Size(), Vector2(1920, 1440));
}

TEST_F(LayoutTest, WhatIsFullScreenFollowsTheRootUntilItsSizeIsSet) {
    const auto layer = Make("layer", {0, 0}, {10, 10}), window = Make("window", {0, 0}, {10, 10});
    layer->MakeFullScreen();
    window->MakeFullScreen();
    // A size set by hand ends the following, so the next change of the screen leaves this node at
    // 300 x 200.
    window->SetSize({300, 200});
    Vector2 seen;
    // The size is read inside the listener, because nodes that follow the root must already have
    // their new size when Resized is told.
    root->On(Events::Resized).Add([&] { seen = layer->Size(); });
    root->SetScreen({.size = {2160, 1080}});
    EXPECT_EQ(seen, Vector2(2160, 1080));
    EXPECT_EQ(window->Size(), Vector2(300, 200));
}

TEST_F(LayoutTest, RefusesWhatIsNoNumber) {
    const auto node = Make("node", {3, 4}, {5, 6});
    const float none = std::numeric_limits<float>::quiet_NaN(),
                endless = std::numeric_limits<float>::infinity();
    // A call with one bad number is refused as a whole: the valid 0, 1 and 1 beside the bad values
    // are not taken either.
    node->SetPosition({none, 0});
    node->SetSize({endless, 1});
    node->SetScale({1, none});
    EXPECT_EQ(node->Position(), Vector2(3, 4));
    EXPECT_EQ(node->Size(), Vector2(5, 6));
    EXPECT_EQ(node->Scale(), Vector2(1, 1));
}

TEST_F(LayoutTest, GrowsTurnsAndScalesAboutThePivot) {
    const auto node = Make("node", {100, 100}, {40, 20});
    node->SetPivot({0.5f, 0.5f});
    node->SetSize({60, 40});
    // The node grows by 20 each way about its middle, so its corner moves back by half of that,
    // from 100 to 90.
    EXPECT_EQ(node->Position(), Vector2(90, 90));
    node->SetRotation(360);
    // A full turn is kept as 360 and not reduced to 0.
    EXPECT_EQ(node->Rotation(), 360);
    node->SetRotation(90);
    node->SetScale({2, 2});
    // The middle lies at (120, 110) and the corner at (-30, -20) from it. Doubled this is (-60,
    // -40), turned by 90 degrees (40, -60), which gives (160, 50).
    const Vector2 corner = node->ToScreen(Vector2(0, 0));
    EXPECT_NEAR(corner.X, 160, 1e-3);
    EXPECT_NEAR(corner.Y, 50, 1e-3);
    const Vector2 back = node->FromScreen(corner);
    EXPECT_NEAR(back.X, 0, 1e-3);
    EXPECT_NEAR(back.Y, 0, 1e-3);
    // With an anchored pivot, the position is that of the pivot.
    node->SetPivot({0.5f, 1}, true);
    node->SetPosition({50, 50});
    node->SetSize({10, 10});
    EXPECT_EQ(node->Position(), Vector2(50, 50));
    // The pivot is the middle of the lower edge, so the corner is (50 - 5, 50 - 10).
    EXPECT_EQ(node->Corner(), Vector2(45, 40));
}

TEST_F(LayoutTest, NodesFollowOthers) {
    const auto layer = Make("layer", {0, 0}, {100, 100}), shade = Make("shade", {0, 0}, {1, 1}),
               dialog = Make("dialog", {0, 7}, {20, 20});
    layer->AddChild(shade);
    layer->AddChild(dialog);
    shade->Follow(layer, Relation::SameSize);
    dialog->Follow(layer, Relation::CentredAcross);
    layer->SetSize({200, 300});
    EXPECT_EQ(shade->Size(), Vector2(200, 300));
    // Centred across means (200 - 20) / 2 = 90, and the 7 down stays. The node's own size counts
    // as well: at a width of 40 it moves to 80.
    EXPECT_EQ(dialog->Position(), Vector2(90, 7));
    dialog->SetSize({40, 20});
    EXPECT_EQ(dialog->Position(), Vector2(80, 7));
}

TEST_F(LayoutTest, SortingOrdersLieOverAllOthers) {
    const auto parent = Make("parent", {}, {});
    for (const char* name : {"a", "b", "c", "d"}) parent->AddChild(Make(name, {}, {}));
    parent->Child("a")->SetSortingOrder(2);
    parent->Child("b")->SetSortingOrder(1);
    // Children without a sorting order come first as they were added, then the others by rising
    // order: b with 1, a with 2.
    EXPECT_EQ(NamesIn(*parent), "cdba");
    // The index 99 is too large and ends up behind the last child without a sorting order, not
    // behind b and a.
    parent->AddChild(parent->Child("c"), 99);
    parent->AddChild(Make("e", {}, {}), 0);
    EXPECT_EQ(NamesIn(*parent), "edcba");
    parent->Child("a")->SetSortingOrder(0);
    // Back at order 0, a joins the end of the children without an order, which is still before b.
    EXPECT_EQ(NamesIn(*parent), "edcab");
    // A node cannot become a child of its own child.
    const auto inner = Make("inner", {}, {});
    parent->AddChild(inner);
    inner->AddChild(parent);
    EXPECT_FALSE(parent->Parent());
}

TEST_F(LayoutTest, ChildrenKeepTheirDistances) {
    Load({{"bar.txt", R"(Size: 400 100
Children:
  back: graph
    Size: 400 100
    Keep: left right top bottom
  close: graph
    At: 340 20
    Size: 40 40
    Keep: right
  title: graph
    At: 180 20
    Size: 40 40
    Keep: across down
  card: group
    Keep: across down
  name: graph
    At: 10 10
    Group: card
  badge: graph
    At: 10 10
    Group: card
    Keep: right
)"}});
    const auto bar = Show("bar");
    // The bar grows by 200 across and 100 down. What keeps its distance to the right moves by 200,
    // what keeps its place across and down moves by half, 100 and 50.
    bar->SetSize({600, 200});
    EXPECT_EQ(bar->Child("back")->Size(), Vector2(600, 200));
    EXPECT_EQ(bar->Child("close")->Position(), Vector2(540, 20));
    EXPECT_EQ(bar->Child("title")->Position(), Vector2(280, 70));
    // This node has no Keep of its own and moves with its group by (100, 50). The badge in the
    // same group has one, which wins: it moves by 200 across and not down.
    EXPECT_EQ(bar->Child("name")->Position(), Vector2(110, 60));
    EXPECT_EQ(bar->Child("badge")->Position(), Vector2(210, 10));
}

}  // namespace
}  // namespace Kui
