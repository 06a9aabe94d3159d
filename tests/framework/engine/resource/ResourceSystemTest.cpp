/*
 * Runs whole loads through the resource system, from a request to the return of the bundle, with
 * bundles kept in memory and frames stepped by hand. A request becomes a task, its step reads a
 * bundle from the shelf, and the receiver or awaiting caller gets a pooled wrap around the object,
 * scene or asset. Giving up the wrap lets go of the bundle, which the tests confirm through the
 * reference counts a few frames later. Many cases interrupt this path by a cancel, a destroyed
 * object or the end of the application. The application must exist before the shelf, which
 * registers itself with the current one.
 */
#include <gtest/gtest.h>

#include "framework/engine/resource/objects/WrapGOWatchSystem.h"
#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/assets/PlainBytes.h"
#include "tests/framework/engine/resource/Game.h"
#include "tests/framework/engine/resource/Shelf.h"

namespace Code::System::Resource {
namespace {

using AB::ABSystemImpl;
using Pool::Pooled;
using WrapGOWatch::WrapGOWatchSystem;
using Lines = std::vector<std::string>;

// Runs an action of the test as soon as it is created.
class Imp final : public Engine::Component {
public:
    using Component::Component;
    // It is static because the engine creates the component, so the test has no instance to
    // configure beforehand. A test that sets it must reset it, since the function may refer to its
    // local variables.
    inline static std::function<void()> Trick;

private:
    void OnCreated() override {
        if (Trick) Trick();
    }
};

// "/res/toys" has the templates "ball" and "kite", and "/res/park" has the scene "Park".
class ResourceSystemTest : public testing::Test {
protected:
    ResourceSystemTest() {
        Engine::BundleWriter toys("toys", game_.application.Bundles().Kinds());
        for (const std::string name : {"ball", "kite"}) toys.Add(TemplateOf<Engine::Template>(name));
        shelf_.Put(toys);
        Engine::BundleWriter park("park", game_.application.Bundles().Kinds());
        const auto scene = TemplateOf<Engine::SceneTemplate>("Park");
        // The bench goes below the root before the bundle is written. It becomes a root of the
        // loaded scene, and tests search for it to see whether the scene is there.
        scenes_.Create("bench", *scene->Root());
        park.Add(scene);
        shelf_.Put(park);
        // Scene 0 is empty. Tests load it to destroy the objects of the current scene behind the
        // back of their owners.
        scenes_.Register(0, [](Engine::Scenes&) {});
    }

    // The name goes to the template and also to the asset, because the bundle is searched by the
    // asset's name.
    template <class T>
    std::shared_ptr<T> TemplateOf(const std::string& name) {
        const auto made = std::make_shared<T>(scenes_.CreateTemplate(name));
        made->SetName(name);
        return made;
    }

    // Runs frames until the task has ended.
    template <class T>
    T Await(const Varnis::Task<T>& task) {
        while (!task.IsCompleted()) game_.Step();
        return task.GetResult();
    }
    // Takes the asynchronous way and steps frames until the wrap is there. Wraps from the direct
    // call behave differently once their object is destroyed.
    Pooled<WrapGO> Load(const std::string& name, const ResourceSystem::Cache& cache = nullptr,
                        const ResourceSystem::Parent& parent = nullptr) {
        return Await(ResourceSystem::GetWrapGOAsync("/res/toys", name, false, 0, cache, parent));
    }

    // Runs three frames. True if nothing uses the bundle after that.
    bool IsUnloaded(const std::string& url) {
        // A bundle is not given back at once, so the count is read only after some frames. Unused
        // means that the address has no entry at all.
        game_.Step(3);
        return ABSystemImpl::Inst().RefCounts().count(url) == 0;
    }

    // The order matters: the constructor of shelf_ uses the current application, and scenes_
    // refers into game_.
    Game game_;
    Shelf shelf_;
    Engine::Scenes& scenes_ = game_.application.Scenes();
};

TEST_F(ResourceSystemTest, AnObjectComesToTheRootOrBelowItsParent) {
    const auto task = ResourceSystem::GetWrapGOAsync("/res/toys", "ball");
    const std::int64_t slow = ResourceSystem::Task(false, 0);
    Pooled<WrapGO> second;
    // The same kind of load through the task interface, where the wrap goes to a receiver. It runs
    // beside the awaited one.
    ResourceSystem::TaskStepWrapGO(slow, "/res/toys", "kite", [&](auto, const auto& wrap) { second = wrap; });
    const auto ball = Await(task);
    EXPECT_EQ(ball->SceneObject()->Name(), "ball(Clone)");
    EXPECT_EQ(ball->Transform()->Parent(), nullptr);
    EXPECT_TRUE(ball->SceneObject()->IsActiveInScene());
    EXPECT_EQ(ball->Name(), "ball");
    EXPECT_EQ(WrapGOWatchSystem::Get(ball->SceneObject()), ball);

    const auto box = scenes_.Create("box");
    box->Transform().SetLocalPosition({1, 2, 3});
    const auto kite = Load("kite", nullptr, box);
    EXPECT_EQ(kite->Transform()->Parent(), box.Get());
    // The local position is zero, so the kite sits exactly where the box is, at (1, 2, 3).
    EXPECT_EQ(kite->Transform()->LocalPosition(), Engine::Vector3());

    const auto orphan = ResourceSystem::GetWrapGOAsync("/res/toys", "ball", false, 0, nullptr, box);
    game_.Step();
    // The load of the orphan has begun but has not been awaited, so its parent vanishes underway.
    // The object then comes to the root instead of failing. The finished kite is destroyed
    // together with the box.
    box->Destroy();
    EXPECT_EQ(Await(orphan)->Transform()->Parent(), nullptr);
    EXPECT_TRUE(orphan.GetResult()->SceneObject()->IsActiveInScene());
    EXPECT_EQ(kite, nullptr) << "it was below the box";
    // The kite is left out because its handle is already empty. The list holds copies of the
    // handles, and disposing of a copy ends the same use.
    for (const auto& wrap : {ball, second, orphan.GetResult()}) wrap.Dispose();
    EXPECT_TRUE(IsUnloaded("/res/toys"));
}

TEST_F(ResourceSystemTest, WhatIsMissingIsNoneOrHasNoObject) {
    // The bundle does have a "ball", but it is a template, so a request for another type finds
    // nothing.
    EXPECT_EQ(ResourceSystem::GetWrapAsset<Engine::AudioClip>("/res/toys", "ball"), nullptr);
    EXPECT_EQ(Await(ResourceSystem::GetWrapAssetAsync<Engine::AudioClip>("/res/toys", "bell")), nullptr);
    EXPECT_THROW(ResourceSystem::GetWrapGO("/res/nowhere", "ball"), Varnis::Exception);
    // A missing object still yields a wrap, only without a scene object, whereas a missing asset
    // yields null and a missing bundle throws.
    EXPECT_FALSE(ResourceSystem::GetWrapGO("/res/toys", "bell")->SceneObject());
    const auto lost = Load("bell");
    EXPECT_FALSE(SceneObjectOf(lost));
    // The test disposes of neither wrap, and still the bundle must be given back.
    EXPECT_TRUE(IsUnloaded("/res/toys"));
    EXPECT_EQ(lost, nullptr) << "the watch has taken it";
}

TEST_F(ResourceSystemTest, AnObjectThatSomebodyElseDestroysGivesAllBack) {
    const auto watched = Load("ball");
    const auto owned = ResourceSystem::GetWrapGO("/res/toys", "kite");
    // Destroys both objects. The asynchronous wrap is then taken from its owner, while the direct
    // one stays valid without an object until its owner disposes of it.
    scenes_.Load(0);
    game_.Step();
    EXPECT_EQ(watched, nullptr);
    ASSERT_TRUE(owned);
    EXPECT_FALSE(owned->SceneObject());
    owned.Dispose();
    EXPECT_TRUE(IsUnloaded("/res/toys"));

    const auto first = Load("ball"), second = Load("kite");
    // The new loads may use the same pooled wraps again, so these late calls must not reach them.
    watched.Dispose();
    owned.Dispose();
    EXPECT_TRUE(first->SceneObject() && second->SceneObject()) << "old owners reach no other use";
    EXPECT_TRUE(game_.Complaints().empty());
}

TEST_F(ResourceSystemTest, WhatIsMadeMayCancelItsOwnLoad) {
    const Engine::ComponentKind kinds[] = {Engine::ComponentKind::Of<Imp>("Imp")};
    // The kind has to be known before a template with this component is built and written.
    scenes_.Kinds().Add(kinds);
    const auto box = TemplateOf<Engine::Template>("box");
    box->Root()->AddComponent<Imp>();
    shelf_.Put("boxes", box, "box");
    // The task number is needed beforehand, because the component cancels the task from inside the
    // creation of the object.
    const std::int64_t task = ResourceSystem::Task(false, 0);
    int heard = 0;
    ResourceSystem::TaskStepWrapGO(task, "/res/boxes", "box", [&](auto, const auto& wrap) {
        EXPECT_FALSE(wrap);
        ++heard;
    });
    // Set only after the template was built, so building it cannot trigger the cancel.
    Imp::Trick = [&] { ResourceSystem::TaskCancel(task); };
    while (heard == 0) game_.Step();
    Imp::Trick = nullptr;
    EXPECT_TRUE(IsUnloaded("/res/boxes"));
    // The cancel happens in the middle of the load, and still the receiver hears of it exactly
    // once, with an empty wrap. The half-made object must be gone as well.
    EXPECT_EQ(heard, 1);
    EXPECT_FALSE(scenes_.Find("box(Clone)"));
    EXPECT_TRUE(game_.Complaints().empty());
}

TEST_F(ResourceSystemTest, WhatArrivesAfterACancelGoesToNobodyElse) {
    Lines heard;
    // Starts a task with one step and notes the name of what arrives, or "none" for an empty wrap.
    const auto ask = [&](const std::string& name) {
        const std::int64_t task = ResourceSystem::Task(false, 0);
        ResourceSystem::TaskStepWrapGO(task, "/res/toys", name, [&heard](auto, const Pooled<WrapGO>& wrap) {
            heard.push_back(wrap ? wrap->SceneObject()->Name() : "none");
        });
        return task;
    };
    for (const int frames : {0, 3}) {  // within 3 frames, the cancelled request gives its bundle back
        // Keeps the bundle from being read, so the cancel surely comes before the object could be
        // made.
        shelf_.Hold("toys");
        const std::int64_t cancelled = ask("ball");
        game_.Step(3);
        ResourceSystem::TaskCancel(cancelled);
        game_.Step(frames);
        const std::int64_t next = ask("kite");
        game_.Step(3);
        // Only the cancelled request has been answered. The next one still waits for the held
        // bundle.
        EXPECT_EQ(std::exchange(heard, {}), Lines{"none"});
        shelf_.Hold("");
        Await(ResourceSystem::TaskAsync(next));
        // The list was emptied above, so a late "ball(Clone)" from the cancelled request would
        // show up here.
        EXPECT_EQ(std::exchange(heard, {}), Lines{"kite(Clone)"});
        // Nobody kept the wrap of the kite. Destroying its object frees the bundle, so the second
        // round starts with a fresh read.
        scenes_.Load(0);
        EXPECT_TRUE(IsUnloaded("/res/toys"));
    }
}

TEST_F(ResourceSystemTest, ACacheKeepsObjectsForTheNextOwner) {
    const Pooled<WrapGOCache> cache = Pool::ObjectPool<WrapGOCache>::Get();
    cache->Name = "Box";
    const auto old = Load("ball", cache);
    const auto ball = old->SceneObject();
    // 0.05 seconds are five frames of 10 ms. After three frames the object is still active, and
    // after eight it is inactive below the cache's own object.
    old->CacheOrClear(0.05f);
    EXPECT_EQ(old, nullptr) << "it is taken from its owner at once";
    game_.Step(3);
    EXPECT_TRUE(ball->IsActiveInScene());
    game_.Step(5);
    EXPECT_FALSE(ball->IsActiveInScene());
    EXPECT_EQ(ball->Transform().Parent()->Name(), "[Box]");
    // A change of scene must not destroy what lies in the cache; the next load gets the very same
    // object.
    scenes_.Load(0);
    game_.Step();

    const auto next = Load("ball", cache);
    EXPECT_EQ(next->SceneObject(), ball);
    EXPECT_TRUE(ball->IsActiveInScene());
    // The wrap may be in use again, so the first handle must neither destroy the ball nor return
    // it.
    old.Dispose();
    EXPECT_TRUE(ball) << "the first owner reaches no other use";

    const auto box = scenes_.Create("box");
    next->CacheOrClear(0);
    game_.Step(2);
    // The direct call also takes from the cache, and moves the object below the given parent.
    EXPECT_EQ(ResourceSystem::GetWrapGO("/res/toys", "ball", cache, box)->SceneObject(), ball);
    EXPECT_EQ(ball->Transform().Parent(), box.Get());
    // The test kept no handle from that call, so it finds the wrap through its object.
    WrapGOWatchSystem::Get(ball).Dispose();

    // The first object is destroyed before it reaches the cache, the second while it is there, and the third
    // arrives after the cache was closed.
    const auto early = Load("ball", cache), late = Load("ball", cache), last = Load("kite", cache);
    // The object has to be fetched first, since CacheOrClear empties the handle at once.
    const auto lateObject = late->SceneObject();
    late->CacheOrClear(0);
    game_.Step(2);
    lateObject->Destroy();
    const auto earlyObject = early->SceneObject();
    early->CacheOrClear(0.05f);
    earlyObject->Destroy();
    last->CacheOrClear(0.05f);
    cache.Dispose();
    // Seven frames are 70 ms, longer than the 50 ms for which the first and the third object were
    // to wait.
    game_.Step(7);
    EXPECT_TRUE(IsUnloaded("/res/toys"));
    EXPECT_FALSE(scenes_.Find("[Box]"));
    EXPECT_TRUE(game_.Complaints().empty());
}

TEST_F(ResourceSystemTest, ScenesComeAndGoWithTheirOwner) {
    const auto bench = scenes_.Create("guest");
    // With true the scene is added beside the current one, so the guest survives. With false,
    // below, it replaces the current scene and the guest is destroyed.
    const auto added = Await(ResourceSystem::GetWrapSceneAsync("/res/park", true));
    EXPECT_EQ(added->Scene()->Name(), "Park");
    EXPECT_EQ(added->Scene()->Roots().at(0)->Name(), "bench");
    EXPECT_TRUE(bench);
    added.Dispose();
    // An added scene needs a frame to leave after its wrap was disposed of.
    game_.Step();
    EXPECT_FALSE(scenes_.Find("bench"));
    EXPECT_TRUE(IsUnloaded("/res/park"));

    const auto main = Await(ResourceSystem::GetWrapSceneAsync("/res/park", false));
    EXPECT_EQ(main->Scene(), scenes_.Active());
    EXPECT_FALSE(bench);
    main.Dispose();
    // Disposing of the wrap of the main scene gives back the bundle, but the scene itself stays.
    EXPECT_TRUE(scenes_.Find("bench"));
    EXPECT_TRUE(IsUnloaded("/res/park"));

    EXPECT_EQ(Await(ResourceSystem::GetWrapSceneAsync("/res/toys", true)), nullptr);
    EXPECT_EQ(game_.Complaints(), Lines{"There is no scene in /res/toys"});
}

TEST_F(ResourceSystemTest, ASceneThatNobodyWaitsForLeavesAgain) {
    // This handle holds one reference throughout, so a count of 1 after each round means that the
    // cancelled load has kept none.
    const auto bundle = AB::ABSystem::GetBundle("/res/park");
    bool isServed = false;
    // Each round cancels one frame later than the one before, so the cancel meets the load at
    // successive stages, until a round is served before its cancel.
    for (int frames = 1; !isServed; ++frames) {
        const std::int64_t task = ResourceSystem::Task(false, 0);
        ResourceSystem::TaskStepWrapScene(task, "/res/park", true, [&](auto, const auto& wrap) {
            isServed = static_cast<bool>(wrap);
            // Cancelled rounds bring an empty wrap here, and disposing of it has no effect.
            wrap.Dispose();
        });
        game_.Step(frames);
        ResourceSystem::TaskCancel(task);
        game_.Step(3);
        EXPECT_FALSE(scenes_.Find("bench")) << frames;
        EXPECT_EQ(bundle->BundleLoader->RefCount(), 1) << frames;
    }
}

TEST(ResourceSystemEndTest, TheApplicationMayEndWhileItLoads) {
    auto game = std::make_unique<Game>();
    Shelf shelf;
    const auto root = game->application.Scenes().CreateTemplate("ball");
    shelf.Put("toys", std::make_shared<Engine::Template>(root), "ball");
    shelf.Hold("toys");
    const auto token = std::make_shared<int>();
    // The token is passed by value, so it lives in the frame of the coroutine. Its use count tells
    // whether that frame still exists.
    const auto wait = [](std::shared_ptr<int>) -> Varnis::Task<> {
        co_await ResourceSystem::GetWrapGOAsync("/res/toys", "ball");
        ADD_FAILURE() << "Nobody brings it";
    };
    const Varnis::Task<> running = wait(token);
    game->Step(3);
    // The first coroutine has waited for three frames on the held bundle, while this one has just
    // asked. The end must free both.
    const Varnis::Task<> waiting = wait(token);
    // One owner is the test itself, and the two coroutines are the others.
    EXPECT_EQ(token.use_count(), 3);
    // The waiting coroutines are destroyed without being resumed; otherwise the failure after
    // co_await would be reported.
    game.reset();
    EXPECT_EQ(token.use_count(), 1) << "those who wait are given back";
}

TEST(ResourceSystemEndTest, AnOwnerMayOutliveTheApplication) {
    auto game = std::make_unique<Game>();
    Shelf shelf;
    const auto root = game->application.Scenes().CreateTemplate("ball");
    shelf.Put("toys", std::make_shared<Engine::Template>(root), "ball");
    const auto ball = ResourceSystem::GetWrapGO("/res/toys", "ball");
    EXPECT_TRUE(ball->SceneObject());
    game.reset();
    // The wrap outlives the application, but its object does not. Disposing of it afterwards must
    // still work.
    EXPECT_FALSE(SceneObjectOf(ball));
    ball.Dispose();
}

// A web with a single picture of 2 × 1 pixels.
class Web final : public Engine::IWebClient {
public:
    int Get(const std::string& address, const Receiver& receive) override {
        // Without a match, the receiver is not called and only the status tells of the failure.
        if (!address.ends_with("/two.png")) return 404;
        receive(Engine::Texture::Create(2, 1)->ToPng());
        return 200;
    }
};

TEST(ResourceSystemWebTest, FetchesPicturesAndBytes) {
    Game game({.webClient = std::make_shared<Web>()});
    const std::string address = "https://pictures/two.png";
    // The direct call gives null even though the client would serve this address. Pictures come
    // through a task.
    EXPECT_EQ(ResourceSystem::GetWrapAssetWebRequest<Engine::Texture>(address, ""), nullptr);

    // All three requests are steps of one task, which exists until they have all been answered.
    const std::int64_t task = ResourceSystem::Task(false, 0);
    std::vector<Pooled<AB::WrapAsset<Engine::Texture>>> pictures;
    const auto hang = [&](auto, const auto& wrap) { pictures.push_back(wrap); };
    ResourceSystem::TaskStepWrapAssetWebRequest<Engine::Texture>(task, address, hang);
    ResourceSystem::TaskStepWrapAssetWebRequest<Engine::Texture>(task, "https://pictures/none.png", hang);
    std::size_t count = 0;
    const auto weigh = [&](auto, const auto& wrap) {
        // The receiver gets the general type. The cast to a reference throws if the wrap is of
        // another kind.
        const auto& bytes = dynamic_cast<WrapAssetWebRequest<Engine::PlainBytes>&>(*wrap);
        EXPECT_EQ(bytes.Asset(), nullptr);
        // The bytes are in the buffer and not in the asset, and are measured before the wrap is
        // given up.
        count = bytes.HandlerBuffer->Bytes().size();
        wrap.Dispose();
    };
    ResourceSystem::TaskStepWrapAssetWebRequest<Engine::PlainBytes>(task, address, weigh);
    while (ResourceSystem::ContainsTask(task)) game.Step();

    EXPECT_EQ(pictures.at(0)->Asset()->Width(), 2);
    // A failed download still brings a wrap, but one without an asset.
    EXPECT_EQ(pictures.at(1)->Asset(), nullptr);
    EXPECT_EQ(count, Engine::Texture::Create(2, 1)->ToPng().size());
    for (const auto& picture : pictures) picture.Dispose();
}

}  // namespace
}  // namespace Code::System::Resource
