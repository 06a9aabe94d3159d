#include <gtest/gtest.h>

#include "framework/gui/scenegraph/DisplayRoot.h"
#include "tests/framework/gui/scenegraph/PlayedCanvas.h"

namespace Varnis::GUI::SceneGraph {
namespace {

using Geometry::Vector2;
using Geometry::Vector3;

// Three squares of 100 × 100 units stand side by side, from the middle of the canvas to the right.
class DisplayRootTest : public testing::Test {
protected:
    DisplayRootTest() {
        for (float x = 0; x < 300; x += 100) {
            const auto node = MakeRef<DisplayNode>();
            node->SetPosition({x, 0, 0});
            root.AddChild(node);
            const auto square = MakeRef<RectInteracviteComponent>(0.0f, 0.0f, 99.0f, 99.0f);
            node->Components().AddComponent(square);
            squares.push_back(square);
            const std::string number = std::to_string(squares.size());
            const auto hear = [this, number](const char* what) {
                return [this, what, number](InteractiveComponent&, const MouseArgs& args) {
                    heard += what + number + " ";
                    lastPlace = args.Location;
                };
            };
            square->MouseDown.Add(hear("down"));
            square->MouseUp.Add(hear("up"));
            square->MouseClick.Add(hear("click"));
        }
    }

    std::string Selected() const {
        std::string numbers;
        for (const auto& one : root.SelectedNodes())
            numbers += std::to_string(std::find(squares.begin(), squares.end(), one) - squares.begin() + 1);
        for (const auto& one : squares)
            EXPECT_EQ(one->IsSelected(), std::count(root.SelectedNodes().begin(), root.SelectedNodes().end(),
                                                    Ref<InteractiveComponent>(one)) == 1);
        return numbers;
    }

    static constexpr Vector2 Middle{400, 300};
    static Vector2 On(int square) { return Middle + Vector2(static_cast<float>(square) * 100 - 50, 50); }

    PlayedCanvas canvas;
    DisplayRoot root{canvas};
    std::vector<Ref<RectInteracviteComponent>> squares;
    std::string heard;
    Vector2 lastPlace;
};

TEST_F(DisplayRootTest, TheCameraMovesAndZooms) {
    EXPECT_EQ(Vector3(), root.CanvasLocationToRoot(Middle));
    root.CameraPos = {100, 50};
    root.CameraZoom = 2;
    EXPECT_EQ(Vector3(200, 50, 0), root.CanvasLocationToRoot({600, 300}));

    using enum Display::MouseButtons;
    canvas.Press({10, 10}, Right);
    canvas.Move({20, 10}, Right);
    EXPECT_EQ(Vector2(95, 50), root.CameraPos);
    canvas.LetGo({20, 10}, Right);
    canvas.Move({90, 90}, None);
    EXPECT_EQ(Vector2(95, 50), root.CameraPos);
    EXPECT_EQ(2, canvas.Repaints);

    root.CameraZoom = 1;
    canvas.Wheel(120);
    EXPECT_FLOAT_EQ(1.1f, root.CameraZoom);
    canvas.Wheel(0);
    EXPECT_FLOAT_EQ(1.1f, root.CameraZoom);
    for (int i = 0; i < 100; ++i) canvas.Wheel(-1);
    EXPECT_EQ(0.01f, root.CameraZoom);
}

TEST_F(DisplayRootTest, AClickBeginsAndEndsOnTheSameNode) {
    canvas.Click(On(1));
    EXPECT_EQ("down1 up1 click1 ", std::exchange(heard, ""));
    EXPECT_EQ(Vector2(50, 50), lastPlace);
    canvas.Press(On(1));
    canvas.LetGo(On(2));
    EXPECT_EQ("down1 up2 ", std::exchange(heard, ""));
    canvas.Press(On(3), Display::MouseButtons::Right);
    canvas.LetGo(On(3), Display::MouseButtons::Right);
    EXPECT_EQ("down3 up3 click3 ", heard);
    EXPECT_EQ("1", Selected());
}

TEST_F(DisplayRootTest, SelectsOneOrSeveral) {
    canvas.Click(On(3));
    canvas.Click(On(1), true);
    canvas.Click(On(1), true);
    EXPECT_EQ("31", Selected());
    canvas.Click({1, 1});
    EXPECT_EQ("31", Selected());
    squares[1]->IsSelectable = false;
    canvas.Click(On(2), true);
    EXPECT_EQ("31", Selected());
    root.SetIsMultiSelect(false);
    EXPECT_EQ("3", Selected());
    canvas.Click(On(1), true);
    EXPECT_EQ("1", Selected());
    canvas.Click({1, 1});
    EXPECT_EQ("", Selected());
}

TEST_F(DisplayRootTest, DragsWhatIsSelected) {
    canvas.Click(On(1));
    canvas.Press(On(2), Display::MouseButtons::Left, true);
    canvas.Move(On(2) + Vector2(3.9f, 0));
    EXPECT_EQ(Vector3(100, 0, 0), squares[1]->Owner()->Position());
    heard.clear();
    root.CameraZoom = 1;
    canvas.Move(On(2) + Vector2(0, 4));
    EXPECT_TRUE(squares[0]->IsDragMoving() && squares[1]->IsDragMoving());
    canvas.Move(On(2) + Vector2(10, 20));
    EXPECT_EQ(Vector3(110, 20, 0), squares[1]->Owner()->Position());
    EXPECT_EQ(Vector3(10, 20, 0), squares[0]->Owner()->Position());
    canvas.Frame();
    EXPECT_FALSE(squares[1]->IsPicked());
    canvas.LetGo(On(2) + Vector2(10, 20));
    EXPECT_EQ("up2 ", heard) << "no click";
    EXPECT_FALSE(squares[1]->IsDragMoving());
    canvas.Frame();
    EXPECT_TRUE(squares[1]->IsPicked());
}

TEST_F(DisplayRootTest, WhoHasLeftIsDropped) {
    canvas.Click(On(1));
    canvas.Click(On(2), true);
    canvas.Press(On(2), Display::MouseButtons::Left, true);
    const Ref<DisplayNode> first = root.GetChildAt(0);
    root.RemoveChild(*first, true);
    canvas.Move(On(2) + Vector2(50, 0));
    EXPECT_EQ(Vector3(150, 0, 0), squares[1]->Owner()->Position());
    canvas.LetGo(On(2) + Vector2(50, 0));
    canvas.Click(On(3), true);
    EXPECT_EQ("23", Selected());

    // A click may remove the square that was clicked.
    squares[2]->MouseDown.Add(
        [](InteractiveComponent& one, const MouseArgs&) { one.Owner()->RemoveFromParent(true); });
    canvas.Click(On(3));
    canvas.Click(On(2) + Vector2(50, 0));
    EXPECT_EQ("2", Selected());
}

TEST_F(DisplayRootTest, ListenersOfTheSelectionMayTakeNodesOut) {
    // Listeners remove the square that was just selected, then one that is still to be told.
    const auto takeOut = [](InteractiveComponent& one) {
        if (one.Owner() != nullptr) one.Owner()->RemoveFromParent(true);
    };
    squares[0]->SelectedChanged.Add([&](InteractiveComponent& one, bool) { takeOut(one); });
    canvas.Press(On(1));
    canvas.Move(On(1) + Vector2(50, 0));
    EXPECT_EQ(2, root.NumChildren());
    canvas.LetGo(On(1));

    squares[1]->SelectedChanged.Add([&](InteractiveComponent&, bool isSelected) {
        if (!isSelected) takeOut(*squares[2]);
    });
    canvas.Click(On(2));
    EXPECT_EQ("2", Selected());
    canvas.Click(On(3));
    EXPECT_EQ(1, root.NumChildren());
    EXPECT_EQ("", Selected()) << "it has left before its turn";
}

TEST_F(DisplayRootTest, MarksWhatIsPicked) {
    const auto dot = MakeRef<DisplayNode>();
    dot->SetPosition({-50, 0, 0});
    root.AddChild(dot);
    const auto component = dot->Components().AddComponent(MakeRef<InteractiveComponent>());
    int changes = 0;
    component->PickChanged.Add([&](InteractiveComponent&, bool) { ++changes; });
    const auto arcsAt = [&](const Vector2& place) {
        canvas.Move(place, Display::MouseButtons::None);
        canvas.Context.Arcs = 0;
        canvas.Frame();
        canvas.Frame();
        return canvas.Context.Arcs / 2;
    };
    EXPECT_EQ(0, arcsAt(Middle));
    EXPECT_EQ(1, arcsAt(Middle + Vector2(-46, 4)));
    EXPECT_EQ(0, arcsAt(Middle + Vector2(-45.9f, 4)));
    component->IsPickable = false;
    EXPECT_EQ(0, arcsAt(Middle + Vector2(-50, 0)));
    EXPECT_EQ(2, changes);
}

}  // namespace
}  // namespace Varnis::GUI::SceneGraph
