/*
 * Checks how colliders report touches to triggers, how bodies fall and come to rest, and how far
 * one solid must move to leave another. The first tests place objects in the scenes of an
 * application, step its loop and read positions or the notes of a Witness component. The last one
 * needs no application: it hands pairs of solids straight to WayOut and compares the vector it
 * returns.
 */
#include <gtest/gtest.h>

#include "platform/engine/Application.h"
#include "platform/engine/physics/Body.h"
#include "platform/engine/physics/Collider.h"

namespace Engine {
namespace {

using namespace std::chrono_literals;

// Writes down the events of its trigger: "+ball" on entering, "=ball" while inside, "-ball" on leaving.
class Witness : public Component {
public:
    using Component::Component;
    // Grows until a test takes it out, so a test that wants the events of a single frame has to
    // empty it.
    std::string heard;
    // Starts as an empty function body rather than an empty std::function, since calling the
    // latter would throw.
    std::function<void(Touch, Collider&)> react = [](Touch, Collider&) {};

private:
    void OnTouch(Touch touch, Collider& other) override {
        // The enum value is the index into "+=-", so this depends on Touch listing its values in
        // the order begin, stay, end.
        heard += "+=-"[static_cast<int>(touch)] + other.Object().Name();
        react(touch, other);
    }
};

class BodiesTest : public testing::Test {
protected:
    Handle<Collider> Add(const char* name, const Vector3& place, const Vector3& size,
                         Collider::Form form = Collider::Form::Box) {
        const auto object = scenes.Create(name);
        object->Transform().SetPosition(place);
        const auto collider = object->AddComponent<Collider>();
        collider->Size = size;
        collider->Shape = form;
        return collider;
    }
    static float Height(const Handle<Collider>& collider) {
        return collider->Object().Transform().Position().Y;
    }
    // Physics advances through the application's loop, so time passes in these tests by calling
    // this and not by waiting.
    void Frames(int count, std::chrono::milliseconds time = 16ms) {
        for (int i = 0; i < count; ++i) application.Loop().Step(time);
    }

    Application application{{.show = [](const std::string&) {}}};
    Scenes& scenes = application.Scenes();
};

TEST_F(BodiesTest, TriggersTellOnceAFrameWhoComesStaysAndLeaves) {
    // The pond is 4 m wide and ends at X = 2. The ball has a radius of 0.5 m, so they overlap
    // while its centre is nearer than 2.5: 2.4 is in and 2.6 is out.
    const auto pond = Add("pond", {0, 0, 0}, {4, 1, 4});
    pond->IsTrigger = true;
    const auto witness = pond->Object().AddComponent<Witness>();
    const auto ball = Add("ball", {5, 0, 0}, {1, 1, 1}, Collider::Form::Ball);
    const auto heardIn = [&](float x) {
        // The handle turns false once the ball is destroyed. The check lets the same helper run
        // one more frame afterwards.
        if (ball) ball->Object().Transform().SetPosition({x, 0, 0});
        Frames(1);
        return std::exchange(witness->heard, "");
    };
    EXPECT_EQ(heardIn(5), "");
    EXPECT_EQ(heardIn(2.4f), "+ball");
    EXPECT_EQ(heardIn(0), "=ball");
    EXPECT_EQ(heardIn(0), "=ball");
    EXPECT_EQ(heardIn(2.6f), "-ball");
    EXPECT_EQ(heardIn(2.6f), "");
    EXPECT_EQ(heardIn(0), "+ball");
    // Switching an object off or destroying it counts as leaving, and the witness hears of it in
    // the next frame. The witness reads the name of the other object, so a destroyed ball must
    // still be readable while that last event is told.
    ball->Object().SetActive(false);
    EXPECT_EQ(heardIn(0), "-ball");
    ball->Object().SetActive(true);
    EXPECT_EQ(heardIn(0), "+ball");
    ball->Object().Destroy();
    EXPECT_EQ(heardIn(0), "-ball");
}

TEST_F(BodiesTest, WhoIsToldMayDestroyAnybody) {
    const auto pond = Add("pond", {0, 0, 0}, {4, 1, 4});
    pond->IsTrigger = true;
    const auto witness = pond->Object().AddComponent<Witness>();
    const auto a = Add("a", {1, 0, 0}, {1, 1, 1}), b = Add("b", {-1, 0, 0}, {1, 1, 1});
    // Both balls lie in the pond from the first frame on. The first one reported destroys the
    // other, which must then not be reported, although it was touching when the frame began. The
    // second frame adds "=a".
    witness->react = [&](Touch touch, Collider& other) {
        if (touch != Touch::Begins) return;
        (&other == a.Get() ? b : a)->Object().Destroy();
    };
    Frames(2);
    EXPECT_EQ(witness->heard, "+a=a");
    // Now the trigger destroys its own object while it is being told. The further frame below
    // checks that the loop can go on without it.
    witness->react = [&](Touch, Collider&) { pond->Object().Destroy(); };
    Frames(1);
    EXPECT_FALSE(pond);
    Frames(1);
}

TEST_F(BodiesTest, BodiesFallAndLandOnWhateverHoldsThem) {
    const auto stand = Add("stand", {0, 0, 0}, {2, 0.4f, 2});
    const auto standBody = stand->Object().AddComponent<Body>();
    // A kinematic body holds others but does not fall itself: its height is still exactly 0 after
    // the boxes have landed on it.
    standBody->IsKinematic = true;
    // The shapes stand one above the other, so that each lands on a shape of another kind.
    const auto box = Add("box", {0.1f, 1, 0}, {1, 1, 1});
    const auto capsule = Add("capsule", {0, 3, 0.1f}, {0.6f, 1.8f, 0.6f}, Collider::Form::Capsule);
    const auto ball = Add("ball", {0.1f, 5, 0.1f}, {0.5f, 0.5f, 0.5f}, Collider::Form::Ball);
    for (const auto& one : {box, capsule}) one->Object().AddComponent<Body>();
    const auto falling = ball->Object().AddComponent<Body>();
    // Six steps of 50 ms make 0.3 s of free fall, about 0.44 m, so the ball has not landed yet.
    // The tolerance leaves room for the error of stepping in time.
    Frames(6, 50ms);
    EXPECT_NEAR(Height(ball), 5 - 9.81f * 0.3f * 0.3f / 2, 0.05f);
    EXPECT_LT(falling->Velocity.Y, -2);
    Frames(100);
    // The stand's top is at 0.2, so the box rests at 0.2 + 0.5 = 0.7. Its top is at 1.2, and half
    // the capsule's height puts the capsule at 1.2 + 0.9 = 2.1.
    EXPECT_NEAR(Height(box), 0.7f, 0.01f);
    EXPECT_NEAR(Height(capsule), 2.1f, 0.01f);

    // The stand falls, and everything on it falls, too.
    EXPECT_TRUE(standBody->IsKinematic);
    EXPECT_EQ(Height(stand), 0);
    standBody->IsKinematic = false;
    // The force changes the velocity at once, before another frame runs.
    standBody->AddForce({0, -9.8f, 0});
    EXPECT_LT(standBody->Velocity.Y, 0);
    Frames(60);
    EXPECT_LT(Height(stand), -3);
    EXPECT_LT(Height(box), -2);
}

// One row of the table. Out is the vector that carries Moved clear of Other, and is empty if they
// do not overlap.
struct Meeting {
    const char* Name;
    Solid Moved;
    Solid Other;
    std::optional<Vector3> Out;
};

TEST(SolidTest, TheShortestWayOutTakesOneSolidOutOfTheOther) {
    // Turns the X and Y axes of a solid about Z. The third axis is the one turned about, so it
    // stays as it is.
    const auto turned = [](float degrees) -> std::array<Vector3, 3> {
        const Quaternion turn = Space::Euler({0, 0, degrees});
        return {Space::Turn(turn, Space::Right), Space::Turn(turn, Space::Up), Space::Forward};
    };
    const Solid cube{.Half = {1, 1, 1}};
    // A capsule is a line with a radius: 3 m to either side of its centre, thickened by 0.5.
    // Turned by 90 degrees it lies along X, and its underside is at 1.4 - 0.5 = 0.9, which is 0.1
    // below the cube's top.
    const Solid lying{.Centre = {0, 1.4f, 0}, .Axes = turned(90), .Half = {0, 3, 0}, .Radius = 0.5f};
    // Where a ball of radius 0.5 just touches the cube's edge on the diagonal. Boxes drawn around
    // both would still overlap there, so a test by faces alone would wrongly find a meeting.
    const float corner = 1 + 0.5f / std::sqrt(2.0f);
    // The shortest way is expected: the ball at X = 0.8 inside the cube leaves through the nearest
    // face, 0.2 to reach it and 0.5 for its radius, 0.7 in all. The box on its edge reaches down
    // by its half diagonal, the square root of 2, and so has to rise by about 0.114.
    const Meeting meetings[] = {
        {"box on box", {.Centre = {0.5f, 1.9f, 0}, .Half = {1, 1, 1}}, cube, Vector3(0, 0.1f, 0)},
        {"box beside box", {.Centre = {2.1f, 0, 0}, .Half = {1, 1, 1}}, cube, {}},
        {"box on its edge",
         {.Centre = {0, 2.3f, 0}, .Axes = turned(45), .Half = {1, 1, 1}},
         cube,
         Vector3(0, 1 + std::sqrt(2.0f) - 2.3f, 0)},
        {"ball on box", {.Centre = {0, -1.3f, 0}, .Radius = 0.5f}, cube, Vector3(0, -0.2f, 0)},
        {"ball within box", {.Centre = {0.8f, 0, 0}, .Radius = 0.5f}, cube, Vector3(0.7f, 0, 0)},
        {"ball just past a corner",
         {.Centre = {corner + 0.01f, corner + 0.01f, 0}, .Radius = 0.5f},
         cube,
         {}},
        {"ball at ball", {.Centre = {0, 0, 1}, .Radius = 0.6f}, {.Radius = 0.6f}, Vector3(0, 0, 0.2f)},
        {"capsule across box", lying, cube, Vector3(0, 0.1f, 0)},
        {"ball at the end of a capsule",
         {.Centre = {3.8f, 1.4f, 0}, .Radius = 0.5f},
         lying,
         Vector3(0.2f, 0, 0)},
    };
    for (const Meeting& meeting : meetings) {
        const std::optional<Vector3> out = WayOut(meeting.Moved, meeting.Other);
        // Stops the test on a mismatch, so that the expected vector can be read below without
        // asking again whether there is one.
        ASSERT_EQ(out.has_value(), meeting.Out.has_value()) << meeting.Name;
        if (out) EXPECT_LT(Vector3::Distance(*out, *meeting.Out), 1e-3f) << meeting.Name;
    }
}

}  // namespace
}  // namespace Engine
