#include <gtest/gtest.h>
#include <numbers>

#include "framework/gui/scenegraph/DisplayNode.h"
#include "tests/framework/gui/scenegraph/PlayedCanvas.h"

namespace Varnis::GUI::SceneGraph {
namespace {

using Geometry::Vector2;
using Geometry::Vector3;

class DisplayNodeTest : public testing::Test {
protected:
    Ref<DisplayNode> Add(DisplayNode& parent, const char* name) {
        auto node = MakeRef<DisplayNode>();
        node->Name = name;
        node->DrawBegin.Add([this](DisplayNode& one, const GraphicsArgs&) { seen += one.Name.Str() + "("; });
        node->DrawAfter.Add([this](DisplayNode&, const GraphicsArgs&) { seen += ")"; });
        parent.AddChild(node);
        return node;
    }
    void MakeHit(DisplayNode& node) {
        node.HitTest.Add([](DisplayNode&, const Vector2&, bool& isHit) { isHit = true; });
    }

    PlayedCanvas canvas;
    DisplayRoot root{canvas};
    std::string seen;
};

TEST_F(DisplayNodeTest, DrawsFromTheLowestAndHitsTheTopmost) {
    const auto a = Add(root, "a"), b = Add(root, "b");
    const auto inA = Add(*a, "c");
    canvas.Frame();
    EXPECT_EQ("a(c())b()", seen);
    EXPECT_EQ(1, root.Tick());

    MakeHit(*a), MakeHit(*inA);
    EXPECT_EQ(inA.Get(), root.RayCast({}));
    const auto notA = [&](const DisplayNode& node) { return &node != a.Get(); };
    EXPECT_EQ(inA.Get(), root.RayCast({}, notA)) << "children of who is not meant are";
    inA->RemoveFromParent(false);
    EXPECT_EQ(nullptr, root.RayCast({}, notA));
    MakeHit(*b);
    EXPECT_EQ(b.Get(), root.RayCast({}));
}

TEST_F(DisplayNodeTest, TurnsThenScalesThenMoves) {
    const auto node = Add(root, "a"), below = Add(*node, "b");
    node->SetPosition({10, 0, 0});
    node->SetScale({2, 3});
    node->SetRotation(std::numbers::pi_v<float> / 2);
    below->SetPosition({1, 0, 5});
    const auto expectNear = [](const Vector3& a, const Vector3& b) {
        EXPECT_LT((a - b).Length(), 1e-5f) << a.ToString() << b.ToString();
    };
    expectNear({10, 3, 0}, node->TransformLocalToParent({1, 0, 0}));
    expectNear({1, 0, 0}, node->TransformParentToLocal({10, 3, 0}));
    root.SetPosition({100, 0, 0});
    expectNear({110, 3, 5}, below->TransformLocalToRoot({}));
    expectNear({}, below->TransformRootToLocal({110, 3, 5}));
    const DisplayNode alone;
    expectNear({1, 2, 3}, alone.TransformRootToLocal({1, 2, 3}));
    EXPECT_TRUE(std::isnan(alone.LocalMouseLocation().X));
}

TEST_F(DisplayNodeTest, ASubtreeComesAndGoesAsAWhole) {
    const auto top = MakeRef<DisplayNode>();
    const auto below = Add(*top, "b"), lowest = Add(*below, "c");
    EXPECT_EQ(nullptr, lowest->Root());
    root.AddChild(top);
    EXPECT_EQ(&root, lowest->Root());
    EXPECT_TRUE(root.ContainsChild(*lowest));
    EXPECT_THROW(lowest->AddChild(top), Exception);
    EXPECT_THROW(top->AddChild(top), Exception);
    EXPECT_EQ(top.Get(), below->Parent());

    top->RemoveFromParent(false);
    EXPECT_EQ(nullptr, lowest->Root());
    EXPECT_EQ(below.Get(), lowest->Parent());

    // If AddChild takes a node from another parent, the node loses its children.
    root.AddChild(top);
    const auto other = Add(root, "o");
    other->AddChild(below);
    EXPECT_EQ(other.Get(), below->Parent());
    EXPECT_EQ(0, below->NumChildren());
    EXPECT_TRUE(below->IsDisposed() && lowest->IsDisposed());
    other->RemoveChildByName("b", false);
    EXPECT_EQ(0, other->NumChildren());

    auto dying = MakeRef<DisplayNode>();
    const auto orphan = Add(*dying, "x");
    root.AddChild(dying);
    root.RemoveChild(*dying, false);
    dying = nullptr;
    EXPECT_EQ(nullptr, orphan->Parent());
}

TEST_F(DisplayNodeTest, WhoseEndFailsIsFreeAllTheSame) {
    class Broken : public DisplayNode {
        void Disposing() override { throw Exception("broken"); }
    };
    const auto top = Add(root, "a");
    const auto broken = MakeRef<Broken>();
    top->AddChild(broken);
    EXPECT_EQ((std::vector<const DisplayNode*>{&root, top.Get(), broken.Get()}),
              broken->SceneGraphTreePath());
    EXPECT_THROW(root.RemoveChild(*top, true), Exception);
    for (const DisplayNode* const node : {top.Get(), static_cast<DisplayNode*>(broken.Get())}) {
        EXPECT_EQ(nullptr, node->Parent());
        EXPECT_EQ(nullptr, node->Root());
    }
}

TEST_F(DisplayNodeTest, WalksOverThoseOfTheBeginning) {
    const auto a = Add(root, "a"), b = Add(root, "b");
    Add(*a, "c");
    std::string names;
    root.ForEachChildren([&](const Ref<DisplayNode>& node) { names += node->Name.Str(); }, true);
    EXPECT_EQ("abc", names);

    names.clear();
    const auto listen = [&](DisplayNode& node, const UpdateArgs&) { names += node.Name.Str(); };
    a->Update.Add([&](DisplayNode& node, const UpdateArgs& args) {
        listen(node, args);
        root.RemoveChild(*b, false);
        Add(root, "n")->Update.Add(listen);
    });
    b->Update.Add(listen);
    canvas.Frame();
    EXPECT_EQ("ab", names);
}

TEST_F(DisplayNodeTest, AnErrorLeavesNoTransformBehind) {
    const auto a = Add(root, "a");
    a->DrawAfter.Add([](DisplayNode&, const GraphicsArgs&) { throw Exception("broken"); });
    EXPECT_THROW(canvas.Frame(), Exception);
    EXPECT_EQ(0, canvas.Context.Depth);
    EXPECT_EQ(0, root.Tick());
}

}  // namespace
}  // namespace Varnis::GUI::SceneGraph
