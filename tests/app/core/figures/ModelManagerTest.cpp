/*
 * Checks what ModelManager hands out and what becomes of it when a load fails, is given up or
 * loses its parent. Most tests start loads and change something before waiting for them, because
 * that is where copies could be left behind. The last one adds GraphEffect, which puts loaded
 * effects into a graph.
 */
#include "app/core/figures/GraphEffect.h"
#include "tests/app/core/figures/ModelFixture.h"

namespace Quen {
namespace {

using Varnis::Task;

using ModelManagerTest = ModelFixture;

TEST_F(ModelManagerTest, HandsOutCopiesOfWhatItLoadsOnce) {
    // Both are asked for before the first is there, and still each gets a copy of its own.
    const Task<ObjectHandle> both[] = {models.LoadModel("Apple"), models.LoadModel("Apple")};
    const ObjectHandle first = Result(both[0]);
    const ObjectHandle second = Result(both[1]);
    EXPECT_NE(first, second);
    for (const ObjectHandle& copy : {first, second}) {
        EXPECT_EQ(copy->Name(), "Apple");
        EXPECT_TRUE(copy->IsActiveInScene());
    }
    // A loaded model comes at once, whatever the path says.
    const Task<ObjectHandle> again = models.LoadEffect("nowhere", "Apple");
    ASSERT_TRUE(again.IsCompleted());
    EXPECT_EQ(again.GetResult()->Name(), "Apple(Clone)");
    EXPECT_FALSE(again.GetResult()->IsActive());

    // Unloading by the name of the copy must not touch the copies that LoadModel gave out.
    models.UnloadModel(again.GetResult()->Name());
    EXPECT_TRUE(first);
    // ClearAll destroys the copies from LoadModel, while the one from LoadEffect stays with its
    // caller.
    models.ClearAll();
    EXPECT_FALSE(first);
    EXPECT_TRUE(again.GetResult());
}

TEST_F(ModelManagerTest, AFailedLoadLeavesNothingBehind) {
    // The same name loads well below, so a failure under one path must not be remembered for the
    // name.
    const Task<ObjectHandle> missing = models.LoadEffect("character", "Apple");
    EXPECT_THROW(Result(missing), Varnis::Exception);
    EXPECT_THROW(Result(models.LoadAudio("", "nobody")), Varnis::Exception);
    EXPECT_TRUE(Result(models.LoadModel("Apple")));
    EXPECT_EQ(Result(models.LoadAudio("", "button"))->Name(), "button");
}

TEST_F(ModelManagerTest, ACopyForAParentThatHasGoneIsNone) {
    const ObjectHandle parent = application.Scenes().Create("cell");
    const Task<ObjectHandle> late = models.LoadEffect("character", "Rebirth", parent);
    // The parent goes while the load is open. The result is then empty, and no copy may stay in
    // the scene.
    parent->Destroy();
    EXPECT_EQ(Result(late), nullptr);
    EXPECT_EQ(application.Scenes().Find("Rebirth(Clone)"), nullptr);
}

TEST_F(ModelManagerTest, ScenesComeAndGo) {
    int loaded = 0;
    models.LoadScene("Meadow", [&] { ++loaded; });
    models.LoadScene("Meadow", [&] { ++loaded; });
    Until([&] { return loaded == 2 && application.Scenes().Active()->Name() == "Meadow"; });
    // Unloading a scene that isn't there, or the same one twice, has no effect.
    models.UnloadScene("OrchardIsle");
    models.UnloadScene("Meadow");
    models.UnloadScene("Meadow");
    Until([&] { return application.Scenes().FindScene("Meadow") == nullptr; });
    // Given up while they load, scenes never come.
    models.LoadScene("Meadow", [&] { loaded += 100; });
    models.UnloadScene("Meadow");
    models.LoadScene("OrchardIsle", [&] { ++loaded; });
    Until([&] { return application.Scenes().Active()->Name() == "OrchardIsle"; });
    // Two from the meadow and one from the isle. The callback of the load that was given up would
    // add 100.
    EXPECT_EQ(loaded, 3);
    EXPECT_FALSE(application.Scenes().FindScene("Meadow"));
}

TEST_F(ModelManagerTest, TheLastWishCountsInAGraph) {
    const auto graph = AddGraph();
    const auto isThere = [&](const char* name) { return static_cast<bool>(application.Scenes().Find(name)); };
    {
        GraphEffect effect;
        const auto early = effect.Show(graph, models.LoadEffect("character", "Rebirth"));
        const auto last = effect.Show(graph, models.LoadEffect("character", "SkillHit"));
        // The second Show replaces the first before its effect has arrived, so the first task ends
        // empty.
        EXPECT_EQ(Result(early), nullptr);
        EXPECT_EQ(Result(last), effect.Shown());
        EXPECT_EQ(graph->ShownObject(), effect.Shown());
        EXPECT_FALSE(isThere("Rebirth(Clone)"));
        // A missing effect is left out.
        effect.Play(graph, "nowhere/nothing");
        // The former effect goes at once, before it is known that the new one is missing.
        EXPECT_EQ(effect.Shown(), nullptr);
    }
    {
        GraphEffect effect;
        const auto late = effect.Show(graph, models.LoadEffect("character", "FootSmoke"));
        // The graph ends before the effect arrives, so there is nowhere left to show it.
        graph->Dispose();
        EXPECT_EQ(Result(late), nullptr);
    }
    EXPECT_FALSE(isThere("SkillHit(Clone)") || isThere("FootSmoke(Clone)"));
}

}  // namespace
}  // namespace Quen
