/*
 * Exercises the helper functions on small scenes that each test builds in its own application.
 * Time moves only when a test steps the loop, mostly by 10 ms, so delayed calls, queued actions
 * and delayed destruction can be checked frame by frame. Everything the application logs lands in
 * a list, which lets tests check what the helpers report or that they stay silent.
 */
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "framework/engine/driver/EngineHelper.h"
#include "platform/engine/Application.h"
#include "platform/engine/sound/AudioSource.h"
#include "platform/engine/view/Renderers.h"

namespace Varnis::Engine3D {
namespace {

using namespace std::chrono_literals;
using Engine::GameObject;
using Strings = std::vector<std::string>;

class EngineHelperTest : public testing::Test {
protected:
    GameObject& Create(const std::string& name) { return *scenes.Create(name); }
    GameObject& Create(const std::string& name, GameObject& parent) { return *scenes.Create(name, parent); }

    // Declared before the application, whose log callback writes here, so it is also destroyed
    // after it.
    Strings log;
    Engine::Application application{
        {.log = [this](Engine::LogLevel, const std::string& text) { log.push_back(text); }}};
    Engine::Scenes& scenes = application.Scenes();
};

TEST_F(EngineHelperTest, CallsLater) {
    Strings calls;
    // The name is copied because it is gone by the time the returned callback runs, while the list
    // is shared by reference.
    const auto note = [&](const char* name) { return [&calls, name] { calls.push_back(name); }; };
    EngineHelper::WaitForSeconds(0.0001f, note("end of frame"));
    EngineHelper::WaitForSeconds(0.02f, note("two frames"));
    // Due after 5 ms, it would run in the first step of 10 ms, so its absence there shows that
    // Stop worked.
    EngineHelper::WaitForSeconds(0.005f, note("stopped")).Stop();
    application.Loop().Step(10ms);
    EXPECT_EQ(calls, Strings{"end of frame"});
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);
    EXPECT_EQ(calls, (Strings{"end of frame", "two frames"}));
}

TEST_F(EngineHelperTest, ItsObjectsStayAcrossScenesAndComeBack) {
    scenes.Register(0, [](Engine::Scenes&) {});
    GameObject& helper = EngineHelper::HelperComponent().Object();
    // Whatever is put below DisableParent is inactive in the scene, yet it is still found after
    // another scene has been loaded.
    EXPECT_FALSE(Create("parked", EngineHelper::DisableParent().Object()).IsActiveInScene());
    scenes.Load(0);
    application.Loop().Step(10ms);
    EXPECT_EQ(&EngineHelper::HelperComponent().Object(), &helper);
    EXPECT_TRUE(scenes.Find("parked"));
    // The helper object is made on demand, so the next request after its destruction yields a new
    // one.
    helper.Destroy();
    EXPECT_NE(&EngineHelper::HelperComponent().Object(), &helper);
}

using EngineHelperThreads = EngineHelperTest;

TEST_F(EngineHelperThreads, QueuedActionsRunInOneUpdateUpToOneThatThrows) {
    Strings calls;
    // The join ensures that all three actions are queued, in this order, before the loop takes its
    // first step.
    std::thread([&] {
        EngineMainThreadDispatcher::Enqueue([&] {
            calls.push_back("first");
            EngineHelper::MainThreadInvoke([&] { calls.push_back("queued by the first"); });
        });
        EngineMainThreadDispatcher::Enqueue([] { throw std::runtime_error("broken"); });
        EngineMainThreadDispatcher::Enqueue([&] { calls.push_back("behind"); });
    }).join();
    EngineHelper::HelperComponent();
    application.Loop().Step(10ms);
    // The exception ends the update, so "behind" has to wait for the next one. The action added by
    // the first was queued after "behind" and therefore runs last.
    EXPECT_EQ(calls, Strings{"first"});
    EXPECT_EQ(log, Strings{"broken"});
    application.Loop().Step(10ms);
    EXPECT_EQ(calls, (Strings{"first", "behind", "queued by the first"}));

    calls.clear();
    // Without an exception the update goes on until the queue is empty, so an action queued by
    // another still runs in the same frame.
    EngineHelper::MainThreadInvoke(
        [&] { EngineHelper::MainThreadInvoke([&] { calls.push_back("same frame"); }); });
    application.Loop().Step(10ms);
    EXPECT_EQ(calls, Strings{"same frame"});
}

TEST_F(EngineHelperTest, FindsAndChangesWhatIsBelow) {
    GameObject& root = Create("root");
    GameObject& left = Create("left", root);
    GameObject& deep = Create("Hat", left);
    GameObject& near = Create("hat", root);
    // Direct children are compared before deeper levels: ignoring case, "HAT" gives the child
    // "hat", although "Hat" lies below the earlier child. The starting object itself is not a
    // match.
    EXPECT_EQ(EngineHelper::FindRecursive(root.Transform(), "hat"), &near);
    EXPECT_EQ(EngineHelper::FindRecursive(root.Transform(), "Hat"), &deep);
    EXPECT_EQ(EngineHelper::FindRecursive(root.Transform(), "HAT", true), &near);
    EXPECT_EQ(EngineHelper::FindRecursive(root.Transform(), "root"), nullptr);
    EXPECT_EQ(EngineHelper::GetStringPath(deep), "root/left/Hat");

    root.Transform().SetLocalPosition({1, 2, 3});
    EngineHelper::SetLocalPositionZ(left.Transform(), 4);
    // Adds up the local z of all ancestors without the object's own: nothing for the root, whose
    // own z is 3, and 4 + 3 = 7 for the deepest object.
    EXPECT_EQ(EngineHelper::GetParentLocalPositionZ(root.Transform()), 0);
    EXPECT_EQ(EngineHelper::GetParentLocalPositionZ(deep.Transform()), 7);

    const auto renderer = deep.AddComponent<Engine::MeshRenderer>();
    // The sorting order must also reach renderers below an inactive object.
    left.SetActive(false);
    EngineHelper::SetSortingOrder(root, 5);
    EXPECT_EQ(renderer->SortingOrder, 5);

    const auto first = Create("camera").AddComponent<Engine::Camera>();
    const auto second = Create("camera").AddComponent<Engine::Camera>();
    EngineHelper::SetLayer(root, 9);
    // The layer of the root is passed on to everything below it. A mask of 1 << 8 lacks the bit of
    // layer 9, so the first camera is passed over until its mask becomes 1 << 9.
    first->CullingMask = 1 << 8;
    EXPECT_EQ(EngineHelper::GetFirstRenderCamera(deep), second);
    first->CullingMask = 1 << 9;
    EXPECT_EQ(EngineHelper::GetAllRenderCameras(deep).size(), 2u);
    EXPECT_EQ(EngineHelper::GetFirstRenderCamera(deep), first);
}

TEST_F(EngineHelperTest, DestroysLaterAndOnce) {
    const auto object = scenes.Create("object");
    // A delay of 15 ms outlasts the first step of 10 ms. The handle turns false once the object is
    // gone, and destroying it again only adds a log entry.
    EngineHelper::Destroy(object, 0.015f);
    application.Loop().Step(10ms);
    EXPECT_TRUE(object);
    application.Loop().Step(10ms);
    application.Loop().Step(10ms);
    EXPECT_FALSE(object);
    EXPECT_EQ(log, Strings());
    EngineHelper::Destroy(object);
    EXPECT_EQ(log, Strings{"Try to destroy a not exists object"});
}

TEST_F(EngineHelperTest, AddsAComponentOnce) {
    GameObject& object = Create("object");
    const auto source = EngineHelper::GetOrAddComponent<Engine::AudioSource>(object);
    EXPECT_EQ(EngineHelper::GetOrAddComponent(object, "AudioSource"), source.Get());
    EXPECT_EQ(EngineHelper::GetOrAddComponent(object, "Camera"), object.GetComponent<Engine::Camera>().Get());
    EXPECT_EQ(EngineHelper::GetOrAddComponent(object, "Unknown"), nullptr);
    EXPECT_EQ(object.Components().size(), 2u);
}

TEST_F(EngineHelperTest, KnowsTheRoomOfFlatThings) {
    const auto left = Create("left").AddComponent<Engine::Area>();
    const auto right = Create("right").AddComponent<Engine::Area>();
    left->Pivot = {0, 0};
    // An area is 100 by 100 with its pivot in the middle by default, so its left edge lies at 150
    // - 50 = 100. The z of 9 plays no part.
    right->Object().Transform().SetPosition({150, 50, 9});
    EXPECT_EQ(EngineHelper::GetWorldRect(*left), Geometry::RectangleF(0, 0, 100, 100));
    EXPECT_EQ(EngineHelper::GetWorldRect(*right), Geometry::RectangleF(100, 0, 100, 100));
    // Sharing only the edge at x = 100 is no overlap; at 149 the right area starts at 99 and
    // covers a strip one unit wide.
    EXPECT_FALSE(EngineHelper::RectOverlaps(*left, *right));
    right->Object().Transform().SetPosition({149, 50, 9});
    EXPECT_TRUE(EngineHelper::RectOverlaps(*left, *right));
}

TEST_F(EngineHelperTest, TurnsDirectionsOfRulesIntoRotations) {
    // An angle of 0 in the rules points to the right, so it has to turn the forward direction by a
    // quarter.
    const Engine::Vector3 ahead =
        Engine::Space::Turn(EngineHelper::LogicRad2Quaternion(0), Engine::Space::Forward);
    EXPECT_NEAR((ahead - Engine::Space::Right).Length(), 0, 1e-5f);
    EXPECT_NEAR(EngineHelper::Quaternion2LogicRad(EngineHelper::LogicRad2Quaternion(1.25f)), 1.25f, 1e-5f);
}

}  // namespace
}  // namespace Varnis::Engine3D
