/*
 * Checks the helpers that search scenes, measure animations and effects, convert between world and
 * screen, compute bounds and save textures. Most tests build a few objects in the fixture's
 * application, call a helper and compare its result, including what it writes to its output
 * parameters on failure. No frames are run, so the helpers have to work on objects as soon as they
 * are created.
 */
#include <gtest/gtest.h>

#include "framework/engine/tools/BoundsExt.h"
#include "framework/engine/tools/EngineExtensions.h"
#include "framework/engine/tools/GeometryUtils.h"
#include "framework/engine/tools/SceneExt.h"
#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/Area.h"
#include "tests/framework/core/stream/TempFolder.h"

namespace Varnis::Engine3D::EngineExtensions {
namespace {

using Geometry::Vector2;

class EngineExtensionsTest : public testing::Test {
protected:
    GameObject& Create(const std::string& name) { return *scenes.Create(name); }
    GameObject& Create(const std::string& name, GameObject& parent) { return *scenes.Create(name, parent); }

    ::Engine::Application application;
    ::Engine::Scenes& scenes = application.Scenes();
};

// The tree is root with the children arm and hand, and arm has a hand of its own. Arm is inactive
// and has to be searched all the same.
TEST_F(EngineExtensionsTest, FindsTheFirstObjectInPreOrder) {
    GameObject& root = Create("root");
    GameObject& arm = Create("arm", root);
    GameObject& hand = Create("hand", arm);
    GameObject& other = Create("hand", root);
    arm.SetActive(false);

    EXPECT_EQ(FindDeep(root, "root"), &root);
    // The search goes down into arm before it looks at root's second child, so the deeper hand is
    // found first.
    EXPECT_EQ(FindDeep(root, "hand"), &hand);
    EXPECT_EQ(FindDeep(root, "arm/hand"), &hand);
    EXPECT_EQ(FindDeep(root, ""), nullptr);
    EXPECT_EQ(FindDeep(root, "root/hand"), nullptr) << "A path begins below the object";

    const auto isHand = [](GameObject& one) { return one.Name() == "hand"; };
    // The starting objects are searched in the order given, so other is found before anything
    // below root.
    EXPECT_EQ(FindDeep(std::vector{&other, &root}, isHand), &other);
    // A function may also return a handle. The search then ends at the first one that isn't null
    // and returns that handle, not the object it was looking at.
    const auto parentOfHand = [&](GameObject& one) {
        return isHand(one) ? Handle<GameObject>(*one.Transform().Parent()) : nullptr;
    };
    EXPECT_EQ(FindDeep(root, parentOfHand).Get(), &arm);
    std::string visited;
    ForEachDeep(std::vector{&root, &other}, [&](GameObject& one) { visited += one.Name() + " "; });
    // Root yields four objects. Other is visited once below root and once more as a start of its
    // own, which makes the third hand.
    EXPECT_EQ(visited, "root arm hand hand hand ");
}

TEST_F(EngineExtensionsTest, FindsComponentsAbove) {
    GameObject& root = Create("root");
    GameObject& leaf = Create("leaf", root);
    const auto far = root.AddComponent<Camera>();
    Handle<Camera> found;
    EXPECT_TRUE(TryGetComponentInParent(leaf, found));
    EXPECT_EQ(found, far);
    const auto near = leaf.AddComponent<Camera>();
    root.SetActive(false);
    // An inactive root makes the leaf inactive too, so even the camera on the leaf itself is
    // skipped.
    EXPECT_FALSE(TryGetComponentInParent(leaf, found));
    std::vector<Handle<Camera>> all;
    EXPECT_TRUE(TryGetComponentsInParent(leaf, all, Search::Everything));
    // The nearest camera comes first.
    EXPECT_EQ(all, (std::vector{near, far}));
}

TEST_F(EngineExtensionsTest, TellsHowLongAnimationsTake) {
    GameObject& figure = Create("figure");
    // Starts at 9 to show that a failed call sets it to 0.
    float seconds = 9;
    EXPECT_FALSE(TryGetAnimatorStateDuriation(figure, "walk", seconds));
    EXPECT_EQ(seconds, 0);

    const auto controller = std::make_shared<::Engine::AnimatorController>();
    ::Engine::AnimatorController::Layer layer{.Name = "Base"};
    for (const auto& [name, length] :
         {std::pair("walk", 1.2345f), std::pair("", 5.0f), std::pair("run", 0.5f)}) {
        const auto clip = std::make_shared<::Engine::AnimationClip>();
        clip->SetName(name);
        clip->Length = length;
        // The state has a different name from its clip, so the lookups below show that the name of
        // the clip counts.
        layer.States.push_back({.Name = std::string("state ") + name, .Motion = {.Clip = clip}});
    }
    controller->Layers.push_back(layer);
    const auto animator = figure.AddComponent<Animator>();
    Handle<Animator> found;
    std::vector<ResourceSnap::AnimationClipInfo> clips;
    EXPECT_FALSE(TryGetAnimatorStates(figure, found, clips)) << "It has no controller yet";
    animator->SetController(controller);

    std::int32_t ms = 0;
    EXPECT_TRUE(TryGetAnimatorStateDuriationMS(figure, "walk", ms));
    EXPECT_EQ(ms, 1234);
    // True means that the animator could be read, not that the clip exists. An unknown name shows
    // only in the length of 0.
    EXPECT_TRUE(TryGetAnimatorStateDuriationMS(figure, "swim", ms));
    EXPECT_EQ(ms, 0);
    EXPECT_TRUE(TryGetAnimatorStates(figure, found, clips));
    EXPECT_EQ(found, animator);
    // Three clips went in, but the one without a name is left out.
    ASSERT_EQ(clips.size(), 2u);
    EXPECT_EQ(clips[1].name, "run");
    EXPECT_EQ(clips[1].DurationMS(), 500);
}

TEST_F(EngineExtensionsTest, TellsHowLongEffectsTake) {
    GameObject& effect = Create("effect");
    float seconds = 0;
    bool loop = true;
    EXPECT_FALSE(TryGetParticleDuration(effect, seconds, loop));
    // Without any effect the duration is -1, so it can't be mistaken for an effect of length 0.
    EXPECT_EQ(seconds, -1);
    EXPECT_FALSE(loop);

    const auto puff = effect.AddComponent<ParticleSystem>();
    puff->Delay = {0, 0.5f};
    puff->Lifetime = {1, 2};
    puff->Duration = 3;
    // The upper ends of the ranges count: a delay of 0.5 and a life of 2 make 2.5. The duration of
    // 3 plays no part as long as the rate is 0.
    EXPECT_FLOAT_EQ(GetParticleDuration(*puff, loop, true), 2.5f)
        << "Bursts alone last no longer than a life";
    puff->Rate = {1, 5};
    // With a rate the duration of 3 counts, plus the delay of 0.5. The life of 2 is not added on
    // top.
    EXPECT_FLOAT_EQ(GetParticleDuration(*puff, loop, true), 3.5f);

    puff->Loops = true;
    EXPECT_TRUE(TryGetParticleDuration(effect, seconds, loop));
    EXPECT_TRUE(loop);
    EXPECT_FLOAT_EQ(seconds, 3.5f);
    // The last argument leaves out effects that loop. The only one here does, so nothing remains
    // to be measured.
    EXPECT_FALSE(
        TryGetParticleDuration(effect, seconds, loop, Effects::OfAllBelow, Search::Everything, false));
    EXPECT_EQ(seconds, -1);

    // The longest effect counts, even if its object is not active.
    GameObject& hidden = Create("hidden", effect);
    hidden.SetActive(false);
    hidden.AddComponent<ParticleSystem>()->Lifetime = {7, 7};
    std::int32_t ms = 0;
    EXPECT_TRUE(TryGetParticleDurationMS(effect, ms, loop));
    EXPECT_EQ(ms, 7000);
    // Looks at the object alone, so the 7 seconds of the hidden child don't count.
    EXPECT_TRUE(TryGetParticleDuration(effect, seconds, loop, Effects::OfObject));
    EXPECT_FLOAT_EQ(seconds, 3.5f);

    // Reaches the hidden child too, otherwise its 7000 ms would still be found below.
    SetParticleEmission(effect, false);
    EXPECT_FALSE(TryGetParticleDurationMS(effect, ms, loop));
    EXPECT_EQ(ms, -1);
    EXPECT_FALSE(loop);
}

TEST_F(EngineExtensionsTest, LeadsFromTheWorldToTheScreenAndBack) {
    const auto camera = Create("camera").AddComponent<Camera>();
    GameObject& thing = Create("thing");
    // The camera stays at the origin and looks along positive z. The thing is therefore ahead of
    // it at 10, behind it at -10, and outside the view with x = 100.
    thing.Transform().SetPosition({0, 0, 10});
    EXPECT_TRUE(IsInCamera(*camera, thing));
    thing.Transform().SetPosition({0, 0, -10});
    EXPECT_FALSE(IsInCamera(*camera, thing));
    thing.Transform().SetPosition({100, 0, 10});
    EXPECT_FALSE(IsInCamera(*camera, thing));

    thing.Transform().SetPosition({0, 0, 10});
    GameObject& label = Create("label");
    const auto area = label.AddComponent<::Engine::Area>();
    area->Size = {60, 20};
    area->Pivot = {1, 0};
    const Vector3 place = World2Mivu(*camera, thing, label);
    // The result places the label so that its centre covers the thing. With the pivot in the lower
    // right corner of a 60 by 20 area, that is 30 to the right and 10 below the centre.
    EXPECT_NEAR(place.X, 30, 1);
    EXPECT_NEAR(place.Y, -10, 1);
    area->Pivot = {0.5f, 0.5f};
    EXPECT_NEAR(World2Mivu(*camera, thing, label).X, 0, 1);

    label.Transform().SetPosition({1, 1, 5});
    const Vector3 behind = Mivu2World(*camera, thing, label);
    // The label's point is carried along the line of sight to the depth of the thing: x = 1 at z =
    // 5 becomes x = 2 at z = 10.
    EXPECT_NEAR(behind.X, 2, 1e-3);
    EXPECT_NEAR(behind.Z, 10, 1e-3);
}

TEST_F(EngineExtensionsTest, BoundsAlwaysHoldTheOrigin) {
    GameObject& box = Create("box");
    EXPECT_EQ(BoundsExt::CalculateRendererBounds(box), Geometry::BoundingBox());
    box.Transform().SetPosition({10, 0, 0});
    box.AddComponent<::Engine::Collider>();
    // The collider reaches from 9.5 to 10.5 in x. The bounds grow from a box at the origin, so
    // they start at 0.
    EXPECT_EQ(BoundsExt::CalculateColliderBounds(box),
              Geometry::BoundingBox(0, -0.5f, -0.5f, 10.5f, 0.5f, 0.5f));
    // The object has a collider but no mesh, so the box stays empty.
    EXPECT_EQ(BoundsExt::CalculateMeshBounds(box), Geometry::BoundingBox());
}

TEST_F(EngineExtensionsTest, AsksForRootsOfAScene) {
    GameObject& first = Create("twin");
    GameObject& second = Create("twin");
    Create("eye", first).AddComponent<Camera>();
    const ::Engine::Scene& scene = *scenes.Active();
    // There is a camera in the scene, but it sits below a root, and only the roots themselves are
    // asked.
    EXPECT_EQ(SceneExt::GetMainCamera(scene), nullptr);
    const auto camera = second.AddComponent<Camera>();
    EXPECT_EQ(SceneExt::GetMainCamera(scene), camera);
    // Of two roots with the same name, the one created first is returned.
    EXPECT_EQ(SceneExt::GetRootObject(scene, "twin"), &first);
    EXPECT_EQ(SceneExt::GetRootObject(scene, "eye"), nullptr);
    EXPECT_EQ(SceneExt::GetRootObjects(scene, "twin"), (std::vector{&first, &second}));
}

TEST_F(EngineExtensionsTest, SavesPictures) {
    const TempFolder folder;
    const auto picture = ::Engine::Texture::Create(2, 1);
    // Values are clamped to the range from 0 to 1 and rounded: 0.5 gives 127.5 and so 128, -1
    // gives 0, and 2 gives 255.
    const auto orange = GeometryUtils::ToEngineColor({1, 0.5f, -1, 2});
    EXPECT_EQ(orange, (::Engine::Colour{255, 128, 0, 255}));
    picture->SetPixel(1, 0, orange);
    // The folder new doesn't exist yet, so saving has to create it.
    SaveTextureToFile(*picture, folder / "new/picture.png");
    std::ifstream file(folder / "new/picture.png", std::ios::binary);
    const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
    EXPECT_EQ(::Engine::Texture::Read(bytes)->Pixel(1, 0), orange);
}

TEST(GeometryUtilsTest, VoxelsComeBack) {
    constexpr Vector3 kVoxel(1, 2, 3);
    // The y and z axes change places and one turns round: x stays 1, z = 3 becomes y, and y = 2
    // becomes z = -2.
    EXPECT_EQ(GeometryUtils::VoxelToEngine(kVoxel), Vector3(1, 3, -2));
    EXPECT_EQ(GeometryUtils::EngineToVoxel(GeometryUtils::VoxelToEngine(kVoxel)), kVoxel);
}

}  // namespace
}  // namespace Varnis::Engine3D::EngineExtensions
