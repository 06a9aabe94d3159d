/*
 * Runs the viewer tools inside a real application and checks what they do to its scene. The
 * fixture joins a scripted window to the application, so key, pointer and wheel input comes from
 * the test, and time passes only when Frame steps the loop. Tests build objects from components,
 * step some frames and then read the components, the transforms or the painter's notes. Input that
 * arrives at the window takes effect in the frame after it, so each check of input follows a
 * Frame.
 */
#include <gtest/gtest.h>

#include "framework/engine/tools/AnimReplay.h"
#include "framework/engine/tools/EffectReplay.h"
#include "framework/engine/tools/FreeCamera.h"
#include "framework/engine/tools/ObjectViewer.h"
#include "framework/engine/tools/OrbitCamera.h"
#include "framework/engine/tools/VoxelAABB.h"
#include "platform/engine/Application.h"
#include "platform/engine/view/Renderers.h"
#include "platform/window/ScriptedWindow.h"
#include "tests/platform/engine/view/IdlePainter.h"

namespace Varnis::Engine3D {
namespace {

using ::Engine::Animator;
using ::Engine::GameObject;
using ::Engine::Handle;
using Geometry::Vector3;
using Window::Key;

class ObjectViewerTest : public testing::Test {
protected:
    // Ten calls without an argument make one second of the loop's time.
    void Frame(int milliseconds = 100) { application.Loop().Step(std::chrono::milliseconds(milliseconds)); }
    GameObject& Create(const std::string& name) { return *application.Scenes().Create(name); }
    // Adds an animator whose controller has these clips. Each takes 0.25 s.
    Handle<Animator> AddAnimator(GameObject& object, const std::vector<std::string>& clips) {
        const auto controller = std::make_shared<::Engine::AnimatorController>();
        controller->Layers.emplace_back().Name = "Base";
        for (const std::string& name : clips) {
            const auto clip = std::make_shared<::Engine::AnimationClip>();
            clip->SetName(name);
            clip->Length = 0.25f;
            // The name of the state differs from that of the clip, so the tests can tell which one
            // a tool shows. They expect "Walk", the name of the clip.
            controller->Layers[0].States.push_back({.Name = "State of " + name, .Motion = {.Clip = clip}});
        }
        const auto animator = object.AddComponent<Animator>();
        animator->SetController(controller);
        return animator;
    }

    // Must stay above the application, whose initializer takes it: members are initialized in the
    // order of their declaration.
    const std::shared_ptr<Window::ScriptedWindow> window = std::make_shared<Window::ScriptedWindow>();
    ::Engine::Application application{{.window = window}};
};

TEST_F(ObjectViewerTest, DescribesWhatAnObjectHas) {
    GameObject& object = Create("hero");
    const auto info = object.AddComponent<ResourceInfo>();
    info->Refresh();
    // An object without effect, animator and bones has an empty description, with no headings.
    EXPECT_EQ(info->ToString(), "");

    AddAnimator(object, {"Walk"});
    const auto figure = object.AddComponent<::Engine::FigureRenderer>();
    figure->Bones = {Create("hand")};
    figure->Object().SetActive(true);
    info->Refresh();
    // Lengths are shown in milliseconds: the clip of 0.25 s appears as 250. Headings appear only
    // for what the object has, so there is no part for effects yet.
    EXPECT_EQ(info->ToString(), "----Animate----\nWalk : 250\n----Bones----\nhand\n");

    const auto effect = object.AddComponent<::Engine::ParticleSystem>();
    effect->Loops = true;
    info->Refresh();
    // The text is built anew by each Refresh, and the effect goes before the animations although
    // it was added last.
    EXPECT_TRUE(
        info->ToString().starts_with("----EffectMS----\nduration:1000  loop:True\n----Animate----\n"));
    EXPECT_FALSE(ResourceSnap::ObjectResourceInfo::GetObjectInfo(object).voxel);
    object.Transform().SetPosition({5, 0, 0});
    object.AddComponent<VoxelAABB>()->boundsExtends = {1, 2, 3};
    const auto snap = ResourceSnap::ObjectResourceInfo::GetObjectInfo(object);
    EXPECT_EQ(snap.name, "hero");
    // The box reaches by boundsExtends to both sides of the position: 5 - 1 = 4 to 5 + 1 = 6 along
    // x, and -2 to 2 and -3 to 3 around zero on the other axes.
    EXPECT_EQ(*snap.voxel, Geometry::BoundingBox(4, -2, -3, 6, 2, 3));
    EXPECT_EQ(snap.effect->DurationMS(), 1000);
    EXPECT_EQ(snap.animations->size(), 1u);
}

TEST_F(ObjectViewerTest, PlaysAllAnimationsInTurn) {
    GameObject& object = Create("hero");
    const auto animator = AddAnimator(object, {"Walk", "Jump", "Sleep"});
    const auto controller = object.AddComponent<AnimReplayController>();
    // The test adds only the controller. The AnimReplay that it reads below has to be there after
    // these two frames.
    Frame();
    Frame();
    const auto replay = object.GetComponent<AnimReplay>();
    ASSERT_TRUE(replay);
    std::string played;
    for (int i = 0; i < 20; ++i) {
        // A clip lasts for several frames, so its name is added only when it differs from the last
        // one written. Twenty frames make 2 s, enough for the three clips of 0.25 s and the
        // beginning of the second round.
        if (!played.ends_with(replay->CurrentStateName() + " ")) played += replay->CurrentStateName() + " ";
        Frame();
    }
    EXPECT_TRUE(played.starts_with("Walk Jump Sleep Walk ")) << played;

    controller->Pause();
    const float time = animator->Current().Time;
    const std::string paused = replay->CurrentStateName();
    // One second is four times the length of a clip, so a replay that still ran would show it in
    // the name or the time.
    for (int i = 0; i < 10; ++i) Frame();
    EXPECT_EQ(replay->CurrentStateName(), paused);
    EXPECT_EQ(animator->Current().Time, time);
    // Replay goes back to the first clip at once, without waiting for a frame.
    controller->Replay();
    EXPECT_EQ(replay->CurrentStateName(), "Walk");
}

TEST_F(ObjectViewerTest, BeginsEffectsAnewASecondAfterTheirEnd) {
    for (const bool loops : {false, true}) {
        GameObject& object = Create("puff");
        const auto system = object.AddComponent<::Engine::ParticleSystem>();
        system->Bursts = {{.Time = 0, .Count = 1}};
        // Particles are born at 0 and live for 0.5 s, so a run that does not loop is over after
        // about 0.5 s. With the second of rest, runs begin about every 1.5 s: within the 4 s below
        // that gives new beginnings near 1.5 s and 3 s.
        system->Lifetime = {0.5f, 0.5f};
        system->Duration = 0.5f;
        system->Loops = loops;
        const auto replay = object.AddComponent<EffectReplay>();
        int begun = 0;
        for (int i = 0; i < 40; ++i) {
            const bool wasPlaying = system->IsPlaying();
            Frame();
            // Counts the frames in which the system goes from standing still to playing. The first
            // start is not among them, as the 0 for the looping effect shows: that one never
            // stops.
            begun += !wasPlaying && system->IsPlaying();
        }
        EXPECT_EQ(begun, loops ? 0 : 2) << replay->ToString();
        replay->Pause();
        EXPECT_FALSE(system->Emits);
        replay->Replay();
        EXPECT_TRUE(system->Emits && system->IsPlaying());
    }
}

TEST_F(ObjectViewerTest, CirclesAroundItsTarget) {
    GameObject& target = Create("target");
    target.Transform().SetPosition({5, 0, 0});
    GameObject& camera = Create("camera");
    const auto orbit = camera.AddComponent<OrbitCamera>();
    orbit->Target = target;
    orbit->Distance = 10;
    orbit->VerticalAngle = 0;
    // Leaves 4 s for the camera to settle. It ends 10 behind the target along z, which is the
    // distance, and 1 above it.
    for (int i = 0; i < 40; ++i) Frame();
    EXPECT_LT(Vector3::Distance(camera.Transform().Position(), {5, 1, -10}), 0.01f);

    window->Press(Key::MouseRight);
    // The pointer's way of 900 leads to a quarter turn: the camera goes from the -z side of the
    // target to its -x side, (5 - 10, 1, 0). The target turns along and faces +x, away from the
    // camera.
    window->Arrive(Window::PointerMove{.moved = {900, 0}});
    Frame();
    EXPECT_LT(Vector3::Distance(camera.Transform().Position(), {-5, 1, 0}), 0.01f);
    EXPECT_LT(Vector3::Distance(target.Transform().Forward(), {1, 0, 0}), 0.01f);

    // The distance stays between 0 and MaxDistance: three steps forward lead from 10 to 0, and
    // thirty steps back end at the upper limit.
    window->Arrive(Window::WheelTurn{{0, 3}});
    Frame();
    EXPECT_EQ(orbit->Distance, 0);
    window->Arrive(Window::WheelTurn{{0, -30}});
    Frame();
    EXPECT_EQ(orbit->Distance, orbit->MaxDistance);
}

TEST_F(ObjectViewerTest, FliesWhereTheKeysLead) {
    GameObject& camera = Create("camera");
    // A quarter turn around y makes +x the forward direction, so the way flown shows up in x
    // alone.
    camera.Transform().SetAngles({0, 90, 0});
    const auto flight = camera.AddComponent<FreeCamera>();
    flight->boost = 0;
    Frame();
    window->Press(Key::W);
    for (int i = 0; i < 10; ++i) Frame();
    window->Release(Key::W);
    // The camera may still move after the key is released, so the check waits until it has come to
    // rest. The way is 10 frames × 0.02 s × 1 m/s = 0.2 m.
    for (int i = 0; i < 100; ++i) Frame();
    // Ten frames at 1 m/s. Each counts as a fiftieth of a second, however long it takes.
    EXPECT_LT(Vector3::Distance(camera.Transform().Position(), {0.2f, 0, 0}), 1e-3f);

    window->Arrive(Window::PointerMove{.moved = {0, 10}});
    Frame();
    EXPECT_NEAR(camera.Transform().Angles().X, 0, 1e-3f) << "Nobody holds the button";
    window->Press(Key::MouseRight);
    window->Arrive(Window::PointerMove{.moved = {0, 10}});
    Frame();
    // Angles run from 0 to 360, so a small turn upwards from 0 appears as a value just below 360.
    EXPECT_GT(camera.Transform().Angles().X, 300) << "The mouse moved away, so it looks up";
}

// Notes which camera it was asked to draw with, and throws on demand. The notes are taken before
// the throw, so they hold for failed drawings as well.
class FailingPainter final : public ::Engine::IdlePainter {
public:
    void Draw(const ::Engine::Camera& camera) override {
        ++Drawn;
        Target = camera.Target;
        Mask = camera.CullingMask;
        if (Fails) throw std::runtime_error("The device is gone");
    }
    using IdlePainter::Draw;

    bool Fails = false;
    int Drawn = 0;
    std::uint32_t Mask = 0;
    // Weak, so that the painter does not keep the texture alive and the test can see whether the
    // preview let go of it.
    std::weak_ptr<::Engine::Texture> Target;
};

TEST_F(ObjectViewerTest, PreviewsLeaveNothingBehind) {
    FailingPainter painter;
    application.SetPainter(&painter);
    GameObject& object = Create("thing");
    const Geometry::BoundingBox none = ResourceInfo::GetAssetBounds(object);
    // An object with nothing to measure gives a box turned inside out, with its minimum above its
    // maximum. From 99999 to -99999, for example, the size is -199998. Callers have to expect
    // negative sizes.
    EXPECT_EQ(none.Size(), Vector3(-199998));
    // The same checks follow a drawing that succeeds and one that throws, because the preview has
    // to clean up on both ways.
    for (const bool fails : {false, true}) {
        painter.Fails = fails;
        if (fails)
            EXPECT_THROW(ResourceInfo::GetAssetPreview(object), std::runtime_error);
        else
            EXPECT_EQ(ResourceInfo::GetAssetPreview(object, 32, 16)->Height(), 16);
        // The preview's camera sees layer 21 and no other.
        EXPECT_EQ(painter.Mask, std::uint32_t{1} << 21);
        EXPECT_TRUE(painter.Target.expired());
        // Neither a camera nor a copy of the object stays in the scene.
        EXPECT_EQ(application.Scenes().Active()->Roots(), std::vector{&object});
    }
    // One drawing for each preview; asking for the bounds draws nothing.
    EXPECT_EQ(painter.Drawn, 2);
    // The painter is local to this test and ends before the application of the fixture, which must
    // not keep a pointer to it.
    application.SetPainter(nullptr);
}

TEST_F(ObjectViewerTest, ShowsCopiesInPlaceOfEachOther) {
    const auto viewer = Create("camera").AddComponent<ObjectViewer>();
    GameObject& original = Create("hero");
    original.AddComponent<::Engine::ParticleSystem>();
    viewer->Show(original, "Hero");
    viewer->Show(original, "Hero");
    Frame();
    // The camera, the original and one copy. If the second Show left the first copy in place,
    // there would be four.
    EXPECT_EQ(application.Scenes().Active()->Roots().size(), 3u);
    EXPECT_FALSE(application.DebugGui().Picture().Layers.empty());
}

}  // namespace
}  // namespace Varnis::Engine3D
