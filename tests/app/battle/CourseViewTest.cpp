/*
 * Plays rounds with bots and compares what CourseView shows with the state of the simulation.
 * Begin builds a round and a view for a map, Tick moves the round on and hands its frame to the
 * view, and the tests then look up objects by their entities.
 */
#include <gtest/gtest.h>

#include "app/battle/CourseView.h"
#include "platform/engine/Application.h"
#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/model/text/BattleData.h"

namespace Battle {
namespace {

using namespace Engine;
using Lockstep::EntityRef;

// A round on a small map, of whose entities some can be seen.
class CourseViewTest : public testing::Test {
protected:
    // Has to come before anything else in a test, since it creates `round` and `view`. `seen`
    // names the objects that the course template contains from the start; for others the view asks
    // `find`, which notes each name in `asked`.
    void Begin(const std::string& map, const std::vector<std::string>& seen, int bots = 1) {
        round = std::make_unique<Simulation::BotRound>(
            assets, Simulation::Course{"Map/Obstacles/" + map, Simulation::LevelType::Speed, 60}, bots);
        const auto course = application.Scenes().CreateTemplate(map);
        for (const std::string& name : seen) application.Scenes().Create(name, *course);
        const auto thing = application.Scenes().CreateTemplate("thing");
        const auto runner = application.Scenes().CreateTemplate("runner");
        const auto find = [this, thing](const std::string& name) {
            asked.push_back(name);
            return thing;
        };
        view = std::make_unique<CourseView>(application.Scenes(), CourseStock{course, find, {runner}});
    }
    void Tick() {
        round->Tick();
        view->Take(round->Frame());
    }
    // The only one with such a component.
    template <class T>
    EntityRef Find() {
        for (const auto [entity, component] : round->Frame().Walk<T>()) return entity;
        return {};
    }

    const Lockstep::AssetDatabase assets = Simulation::LoadBattleData("data/battle");
    Application application;
    std::unique_ptr<Simulation::BotRound> round;
    std::unique_ptr<CourseView> view;
    std::vector<std::string> asked;
};

TEST_F(CourseViewTest, ObstaclesMoveSmoothlyBetweenTicks) {
    Begin("Ferry", {"Ferry"});
    const auto placeOf = [&] {
        return round->Frame().Get<Lockstep::Transform3D>(Find<Simulation::ItemMove>());
    };
    float before = 0, now = 0;
    // Looks for a tick in which the ferry moves far enough for the shares below to differ clearly,
    // and gives up after 300.
    for (int i = 0; i < 300 && now - before < 0.05f; ++i) {
        before = placeOf().Position.Z.ToFloat();
        Tick();
        now = placeOf().Position.Z.ToFloat();
    }
    ASSERT_GT(now - before, 0.05f);
    const auto ferry = view->Find(Find<Simulation::ItemMove>());
    // Share 0 is the tick before and 1 the latest. From 2.0 to 2.1, a share of 0.25 has to give
    // 2.025.
    for (const float share : {0.0f, 0.25f, 1.0f}) {
        view->Show(share);
        EXPECT_NEAR(ferry->Transform().Position().Z, before + (now - before) * share, 1e-3f);
    }
}

TEST_F(CourseViewTest, CollidersAreSeenForAsLongAsTheyStopSomebody) {
    Begin("BlinkingBridge", {"Bridge"});
    int changes = 0;
    bool was = true;
    for (int i = 0; i < 300; ++i) {
        Tick();
        const EntityRef bridge = Find<Simulation::ActionCtrlComponent>();
        const bool stops = !round->Frame().Get<Lockstep::Collider3D>(bridge).IsDisabled;
        ASSERT_EQ(view->Find(bridge)->IsActive(), stops) << "in tick " << i;
        // std::exchange returns the old value while it stores the new one, so this adds 1 whenever
        // the two differ.
        changes += std::exchange(was, stops) != stops;
    }
    // As `was` begins with true, three changes mean that the bridge went, came back and went
    // again.
    EXPECT_GE(changes, 3);
}

TEST_F(CourseViewTest, WhatComesDuringTheRoundGoesWithItsEntity) {
    Begin("Logs", {});
    // Entities that are gone keep their entry here, and its handle turns false once the object is
    // destroyed. So the loop below also notices objects that outlive their entities.
    std::map<EntityRef, Handle<GameObject>> logs;
    std::size_t gone = 0;
    for (int i = 0; i < 600; ++i) {
        Tick();
        for (const auto [entity, bounce] : round->Frame().Walk<Simulation::bounce>())
            logs[entity] = view->Find(entity);
        for (const auto& [entity, log] : logs)
            ASSERT_EQ(static_cast<bool>(log), round->Frame().Exists(entity)) << "in tick " << i;
    }
    for (const auto& [entity, log] : logs) gone += !log;
    EXPECT_GT(logs.size(), 3u);
    EXPECT_GT(gone, 1u);
    // The view has asked exactly once for each log, and for nothing else.
    EXPECT_EQ(asked, std::vector<std::string>(logs.size(), "Log"));
}

TEST_F(CourseViewTest, TakesEverythingAlong) {
    Begin("Ferry", {"Ferry"}, 3);
    for (int i = 0; i < 60; ++i) Tick();
    // A reference, so that the last check sees the roots as they are after the view is gone.
    const auto& roots = application.Scenes().Active()->Roots();
    EXPECT_EQ(roots.size(), 1u + 3u);  // the course and the runners
    view.reset();
    EXPECT_TRUE(roots.empty());
}

}  // namespace
}  // namespace Battle
