#include <chrono>
#include <gtest/gtest.h>
#include <thread>

#include "app/core/figures/GraphEffect.h"
#include "app/core/figures/ModelManager.h"
#include "framework/engine/PathIndexer.h"
#include "framework/uikit/nodes/Root.h"
#include "platform/engine/assets/FontAsset.h"

namespace Quen {
namespace {

using namespace std::chrono_literals;
using Kavra::Client::Engine::PathIndexer;
using Varnis::Task;

// With the bundles that the build makes.
class ModelManagerTest : public testing::Test {
protected:
    using ObjectHandle = ModelManager::ObjectHandle;

    ModelManagerTest() {
        PathIndexer::Init(false);
        Code::System::AB::ABSystemImpl::RootPath = "build/art";
    }
    ~ModelManagerTest() override { PathIndexer::IsInit = false; }

    template <class Condition>
    void Until(Condition condition) {
        const auto end = std::chrono::steady_clock::now() + 20s;
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) throw Varnis::TimeoutException();
            application.Loop().Step(10ms);
            std::this_thread::sleep_for(100us);
        }
    }
    template <class T>
    T Result(Task<T> task) {
        Until([&] { return task.IsCompleted(); });
        return task.GetResult();
    }

    Engine::Application application;
    ModelManager& models = ModelManager::Instance();
};

TEST_F(ModelManagerTest, HandsOutCopiesOfWhatItLoadsOnce) {
    const Task<ObjectHandle> both[] = {models.LoadModel("Apple"), models.LoadModel("Apple")};
    const ObjectHandle first = Result(both[0]);
    const ObjectHandle second = Result(both[1]);
    EXPECT_NE(first, second);
    for (const ObjectHandle& copy : {first, second}) {
        EXPECT_EQ(copy->Name(), "Apple");
        EXPECT_TRUE(copy->IsActiveInScene());
    }
    // At once, whatever the path says.
    const Task<ObjectHandle> again = models.LoadEffect("nowhere", "Apple");
    ASSERT_TRUE(again.IsCompleted());
    EXPECT_EQ(again.GetResult()->Name(), "Apple(Clone)");
    EXPECT_FALSE(again.GetResult()->IsActive());

    models.UnloadModel(again.GetResult()->Name());
    EXPECT_TRUE(first);
    models.ClearAll();
    EXPECT_FALSE(first);
    EXPECT_TRUE(again.GetResult());
}

TEST_F(ModelManagerTest, AFailedLoadLeavesNothingBehind) {
    const Task<ObjectHandle> missing = models.LoadEffect("character", "Apple");
    EXPECT_THROW(Result(missing), Varnis::Exception);
    EXPECT_THROW(Result(models.LoadAudio("", "nobody")), Varnis::Exception);
    EXPECT_TRUE(Result(models.LoadModel("Apple")));
    EXPECT_EQ(Result(models.LoadAudio("", "button"))->Name(), "button");
}

TEST_F(ModelManagerTest, ACopyForAParentThatHasGoneIsNone) {
    const ObjectHandle parent = application.Scenes().Create("cell");
    const Task<ObjectHandle> late = models.LoadEffect("character", "Rebirth", parent);
    parent->Destroy();
    EXPECT_EQ(Result(late), nullptr);
    EXPECT_EQ(application.Scenes().Find("Rebirth(Clone)"), nullptr);
}

TEST_F(ModelManagerTest, ScenesComeAndGo) {
    int loaded = 0;
    models.LoadScene("Meadow", [&] { ++loaded; });
    models.LoadScene("Meadow", [&] { ++loaded; });
    Until([&] { return loaded == 2 && application.Scenes().Active()->Name() == "Meadow"; });
    models.UnloadScene("Orchard");
    models.UnloadScene("Meadow");
    models.UnloadScene("Meadow");
    Until([&] { return application.Scenes().FindScene("Meadow") == nullptr; });
}

TEST_F(ModelManagerTest, TheLastWishCountsInAGraph) {
    const auto font = Code::System::AB::ABSystem::GetBundle("/res/font/game.ab");
    const auto root = Kui::MakeRef<Kui::Root>(*font->Bundle()->Find<Engine::FontAsset>("game")->Font);
    const auto graph = Kui::MakeRef<Kui::Graph>();
    root->AddChild(graph);
    const auto isThere = [&](const char* name) { return static_cast<bool>(application.Scenes().Find(name)); };
    {
        GraphEffect effect;
        const auto early = effect.Show(graph, models.LoadEffect("character", "Rebirth"));
        const auto last = effect.Show(graph, models.LoadEffect("character", "SkillHit"));
        EXPECT_EQ(Result(early), nullptr);
        EXPECT_EQ(Result(last), effect.Shown());
        EXPECT_EQ(graph->ShownObject(), effect.Shown());
        EXPECT_FALSE(isThere("Rebirth(Clone)"));
        // A missing one is left out.
        effect.Play(graph, "nowhere/nothing");
        EXPECT_EQ(effect.Shown(), nullptr);
    }
    {
        GraphEffect effect;
        const auto late = effect.Show(graph, models.LoadEffect("character", "FootSmoke"));
        graph->Dispose();
        EXPECT_EQ(Result(late), nullptr);
    }
    EXPECT_FALSE(isThere("SkillHit(Clone)") || isThere("FootSmoke(Clone)"));
    root->Dispose();
}

}  // namespace
}  // namespace Quen
