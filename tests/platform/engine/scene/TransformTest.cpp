/*
 * Checks the geometry of scenes against numbers that can be worked out by hand: rotations from
 * angles, places below moving parents, and points seen through a camera. The first test calls
 * Space alone; the others build objects through Scenes and read the results at once, without
 * stepping a frame. Results of rotations and projections are compared by distance, since float
 * arithmetic rarely comes out exact.
 */
#include <gtest/gtest.h>
#include <stdexcept>

#include "platform/engine/Application.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/view/Camera.h"

namespace Engine {
namespace {

void ExpectNear(const Vector3& a, const Vector3& b, float distance = 1e-4f) {
    EXPECT_LT(Vector3::Distance(a, b), distance) << a.ToString() << " instead of " << b.ToString();
}

struct Turned {
    Vector3 Degrees;
    Vector3 Forward;
    Vector3 Up;
};

// The directions are the same as in a battle: a positive yaw turns right, a positive pitch looks down, and a
// positive roll leans left.
TEST(SpaceTest, AnglesTurnAsInABattle) {
    const float half = 0.70710678f;
    // The cases with two angles fix the order in which these act: roll, then pitch, then yaw. For
    // {45, 90, 0} the pitch takes Forward to (0, -half, half), then the yaw turns Z into X, which
    // gives (half, -half, 0).
    const Turned cases[] = {{{0, 90, 0}, {1, 0, 0}, {0, 1, 0}},
                            {{90, 0, 0}, {0, -1, 0}, {0, 0, 1}},
                            {{0, 0, 90}, {0, 0, 1}, {-1, 0, 0}},
                            {{45, 90, 0}, {half, -half, 0}, {half, half, 0}},
                            {{45, 0, 90}, {0, -half, half}, {-1, 0, 0}}};
    for (const Turned& one : cases) {
        const Quaternion turned = Space::Euler(one.Degrees);
        ExpectNear(Space::Turn(turned, Space::Forward), one.Forward);
        ExpectNear(Space::Turn(turned, Space::Up), one.Up);
        ExpectNear(Space::Turn(Space::LookRotation(one.Forward, one.Up), Space::Up), one.Up);
        // Compares directions and not angles, because several triples can stand for one rotation,
        // as they do at a pitch of 90.
        ExpectNear(Space::Turn(Space::Euler(Space::Angles(turned)), Space::Forward), one.Forward);
    }
    ExpectNear(Space::Angles(Space::Euler({-10, 370, -1})), {350, 10, 359});
    // In float, 360 plus so small a negative number is exactly 360, which must become 0 to stay
    // below a full turn.
    EXPECT_EQ(Space::Wrap(-1e-9f), 0);
}

class TransformTest : public testing::Test {
protected:
    Application application{{.show = [](const std::string&) {}}};
    Scenes& scenes = application.Scenes();
};

TEST_F(TransformTest, AChildFollowsItsParentAndKeepsItsPlaceWhenItLeaves) {
    const auto parent = scenes.Create("parent");
    const auto child = scenes.Create("child", *parent);
    parent->Transform().SetLocal({10, 0, 0}, Space::Euler({0, 90, 0}), Vector3(2));
    // The 3 is doubled by the parent's scale, turned from Z to X by its yaw and added to its 10,
    // hence 16. Moving the parent later keeps turn and scale, hence 6.
    child->Transform().SetLocalPosition({0, 0, 3});
    ExpectNear(child->Transform().Position(), {16, 0, 0});
    parent->Transform().SetLocalPosition({0, 1, 0});
    ExpectNear(child->Transform().Position(), {6, 1, 0});

    // By default the place in the world stays, so the child takes over the parent's turn and scale
    // as its own. PlaceBelowParent keeps the local values instead, and (0, 0, 3) becomes the place
    // in the world.
    child->Transform().SetParent(nullptr);
    ExpectNear(child->Transform().Position(), {6, 1, 0});
    ExpectNear(child->Transform().Forward(), {1, 0, 0});
    ExpectNear(child->Transform().LocalScale(), Vector3(2));
    child->Transform().SetParent(parent.Get());
    ExpectNear(child->Transform().LocalPosition(), {0, 0, 3});
    child->Transform().SetParent(nullptr, Stays::PlaceBelowParent);
    ExpectNear(child->Transform().Position(), {0, 0, 3});

    child->Transform().SetParent(parent.Get());
    // Refused, because the parent would hang below its own child.
    EXPECT_THROW(parent->Transform().SetParent(child.Get()), std::logic_error);
    child->Transform().SetPosition({1, 2, 3});
    child->Transform().LookAt({1, 2, 9});
    ExpectNear(child->Transform().Position(), {1, 2, 3});
    ExpectNear(child->Transform().Forward(), Space::Forward);
}

class Watcher : public Component {
public:
    using Component::Component;
    Vector3 place;

private:
    void OnEnabled() override { place = Object().Transform().Position(); }
};

TEST_F(TransformTest, WhoGetsAnotherParentIsThereBeforeAnybodyHearsOfIt) {
    const auto cupboard = scenes.Create("cupboard"), room = scenes.Create("room");
    cupboard->SetActive(false);
    room->Transform().SetPosition({0, 5, 0});
    // The toy is off only because of its parent, so the move to the active room is what enables
    // it. The event has to follow the move, or the watcher would not see the room's height of 5.
    const auto watcher = scenes.Create("toy", *cupboard)->AddComponent<Watcher>();
    watcher->Object().Transform().SetParent(room.Get(), Stays::PlaceBelowParent);
    EXPECT_EQ(watcher->place, Vector3(0, 5, 0));

    // A plain reference, as the handle is empty after Destroy. No frame runs in between, so the
    // object is not yet freed.
    GameObject& gone = *cupboard;
    cupboard->Destroy();
    EXPECT_THROW(watcher->Object().Transform().SetParent(&gone), std::logic_error);
}

TEST_F(TransformTest, ChildrenHaveAnOrderAndNames) {
    const auto root = scenes.Create("root");
    for (const char* const name : {"a", "b", "c"}) scenes.Create(name, *root);
    const auto deep = scenes.Create("deep", *root->Transform().Find("b"));
    // Each name in the path goes down one level, so "deep" alone is not found from the root.
    EXPECT_EQ(root->Transform().Find("b/deep"), deep.Get());
    EXPECT_EQ(root->Transform().Find("deep"), nullptr);
    // An order past the end means the last place: 99 puts "a" at index 2 of three.
    root->Transform().Find("a")->Transform().SetOrder(99);
    EXPECT_EQ(root->Transform().Children()[2]->Name(), "a");
    root->Transform().Find("b")->Destroy();
    EXPECT_FALSE(deep);
    EXPECT_EQ(root->Transform().Children().size(), 2);
}

TEST_F(TransformTest, CamerasFindPointsOnTheScreenAndBack) {
    const auto camera = scenes.Create("camera")->AddComponent<Camera>();
    camera->Object().Transform().SetLocal({0, 0, -10}, Quaternion::Identity, Vector3(1));
    camera->FieldOfView = 90;
    // At 90 degrees the view reaches as high as the point is far: at distance 10, a height of 10
    // meets the upper edge, 360 + 360 = 720. Z is the distance, negative behind the camera.
    ExpectNear(camera->WorldToScreen({0, 0, 0}), {640, 360, 10}, 0.01f);
    ExpectNear(camera->WorldToScreen({0, 10, 0}), {640, 720, 10}, 0.01f);
    EXPECT_LT(camera->WorldToScreen({0, 0, -11}).Z, 0);
    for (const bool isFlat : {false, true}) {
        camera->IsOrthographic = isFlat;
        camera->Part = {0.5f, 0, 0.5f, 1};
        const Vector3 point{1, 2, 3};
        ExpectNear(camera->ScreenToWorld(camera->WorldToScreen(point)), point, 0.01f);
        ExpectNear(camera->ViewportToWorld(camera->WorldToViewport(point)), point, 0.01f);
        // The planes face inwards, so a positive value means the inner side. The point 100 above
        // is outside just one of them.
        for (const auto& plane : camera->Planes()) EXPECT_GT(plane.DotCoordinate({0, 0, 0}), 0);
        int outside = 0;
        for (const auto& plane : camera->Planes()) outside += plane.DotCoordinate({0, 100, 0}) < 0;
        EXPECT_EQ(outside, 1);
    }
}

}  // namespace
}  // namespace Engine
