/*
 * Runs real rounds of the simulation and compares the objects on the course with the entities they
 * show. Begin makes a round and lets the views observe its game, and Tick advances the round by
 * one tick and then the views by the same time. Tests that look between two ticks set the tick
 * share themselves and update the views by hand. The round owns the game, so the views always have
 * to let go of it before the round is replaced or destroyed.
 */
#include <gtest/gtest.h>

#include "platform/lockstep/physics/Collider3D.h"
#include "simulation/headless/BotRound.h"
#include "simulation/model/ActionScripts.schema.h"
#include "simulation/model/Obstacles.schema.h"
#include "simulation/rules/characters/RoleRules.h"
#include "tests/app/battle/view/CourseScene.h"

namespace Fight {
namespace {

using Lockstep::EntityRef;

// A round on a small map, of whose entities some can be seen.
class EntityViewTest : public testing::Test {
protected:
    // The round is declared after the scene and so is destroyed before it. Without this the views
    // would still observe a game that is gone.
    ~EntityViewTest() override { scene.End(); }

    // Ends the scene before the assignment below destroys the former round, which the views may
    // still observe.
    void Begin(const std::string& map, const std::vector<std::string>& seen, int bots = 1) {
        scene.End();
        round = std::make_unique<Simulation::BotRound>(
            scene.runs.Assets(), Simulation::Course{"Map/Obstacles/" + map, Simulation::LevelType::Speed, 60},
            bots);
        scene.Begin(map, seen, round->Game());
    }
    void Tick() {
        round->Tick();
        scene.views->Update(1.0f / Simulation::BotRound::TicksPerSecond);
    }
    // The only entity with such a component.
    template <class T>
    static EntityRef Find(const Simulation::Frame& frame) {
        // Leaves with the first one found. Without one, the result is an empty reference.
        for (const auto [entity, component] : frame.Walk<T>()) return entity;
        return {};
    }
    template <class T>
    EntityRef Find() {
        return Find<T>(round->Frame());
    }
    // Empty as long as the entity has no view.
    Engine::Handle<Engine::GameObject> ObjectOf(EntityRef entity) {
        const auto view = scene.views->GetView(entity);
        return view ? Engine::Handle<Engine::GameObject>(view->Object()) : nullptr;
    }

    CourseScene scene;
    std::unique_ptr<Simulation::BotRound> round;
};

TEST_F(EntityViewTest, ObstaclesMoveEvenlyBetweenTicks) {
    Begin("Ferry", {"Ferry"});
    const auto placeOf = [&] {
        return round->Frame().Get<Lockstep::Transform3D>(Find<Simulation::ItemMove>());
    };
    float before = 0, now = 0;
    // Goes on until the ferry moves more than 5 cm forward within one tick, since at rest all
    // shares would look alike. The limit keeps a ferry that never starts from hanging the test.
    for (int i = 0; i < 300 && now - before < 0.05f; ++i) {
        before = placeOf().Position.Z.ToFloat();
        Tick();
        now = placeOf().Position.Z.ToFloat();
    }
    ASSERT_GT(now - before, 0.05f);
    const auto ferry = ObjectOf(Find<Simulation::ItemMove>());
    // The share leads from the place before the last tick to the place after it: from 2.00 to
    // 2.08, a share of 0.25 shows 2.02. The time given to Update must not matter.
    for (const float share : {0.0f, 0.25f, 1.0f}) {
        round->Game().SetTickShare(share);
        scene.views->Update(0.01f);
        EXPECT_NEAR(ferry->Transform().Position().Z, before + (now - before) * share, 1e-3f);
    }
}

TEST_F(EntityViewTest, CollidersAreSeenForAsLongAsTheyStopSomebody) {
    Begin("BlinkingBridge", {"Bridge"});
    int changes = 0;
    bool was = true;
    for (int i = 0; i < 300; ++i) {
        Tick();
        const EntityRef bridge = Find<Simulation::ActionCtrlComponent>();
        const bool stops = !round->Frame().Get<Lockstep::Collider3D>(bridge).IsDisabled;
        ASSERT_EQ(ObjectOf(bridge)->IsActive(), stops) << "in tick " << i;
        // Counts each flip of the state. Three or more mean that the bridge was gone and came
        // back, so both cases were compared.
        changes += std::exchange(was, stops) != stops;
    }
    EXPECT_GE(changes, 3);
}

TEST_F(EntityViewTest, WhatComesDuringTheRoundGoesWithItsEntity) {
    Begin("Logs", {});
    std::map<EntityRef, Engine::Handle<EntityView>> logs;
    std::size_t gone = 0;
    for (int i = 0; i < 600; ++i) {
        Tick();
        // The handles are kept after their entities have gone, so that the loop below can see them
        // turn empty in that very tick.
        for (const auto [entity, bounce] : round->Frame().Walk<Simulation::bounce>())
            logs[entity] = scene.views->GetView(entity);
        for (const auto& [entity, log] : logs) {
            ASSERT_EQ(static_cast<bool>(log), round->Frame().Exists(entity)) << "in tick " << i;
            if (log) ASSERT_EQ(log->Entity, entity);
        }
    }
    for (const auto& [entity, log] : logs) gone += !log;
    EXPECT_GT(logs.size(), 3u);
    EXPECT_GT(gone, 1u);
    // The list has one entry although more than three logs came: the thing was loaded once and
    // copied.
    EXPECT_EQ(scene.fight.Asked, std::vector<std::string>{"Log"}) << "all are copies of one";
}

// Between death and rebirth the runner is hidden, and then he is there at once.
TEST_F(EntityViewTest, ARebirthIsNoGlide) {
    using namespace Simulation;
    Begin("Ferry", {});
    for (int i = 0; i < 150; ++i) Tick();
    const EntityRef entity = Find<Role>();
    const auto placeOf = [&] { return round->Frame().Get<Lockstep::Transform3D>(entity).Position; };
    const auto runner = ObjectOf(entity);
    // So near that the distance does not tell a rebirth from a step.
    round->Frame().Get<Lockstep::Transform3D>(entity).Position.X += 1;
    Tick();
    // Where the view stood last before the death, the shift by 1 included.
    const Engine::Vector3 former = runner->Transform().Position();
    Role& role = round->Frame().Get<Role>(entity);
    RoleRules::Die(round->Frame(), role);
    bool wasSeen = true;
    for (int i = 0; i < 150; ++i) {
        // Not Tick, because a share of 0 shows the place before the last tick. A view that glided
        // would then still stand at the old place in the tick of the rebirth; it has to show the
        // new one.
        round->Tick();
        round->Game().SetTickShare(0);
        scene.views->Update(0.01f);
        scene.application.Loop().Step(std::chrono::milliseconds(10));
        // He is hidden by a scale of 0, while his object stays.
        const bool isSeen = runner->Transform().LocalScale().X > 0;
        ASSERT_EQ(isSeen, RoleRules::Is(role, RoleRules::IsEnable));
        // Only the first frame in which he is seen again matters, so the test ends here.
        if (isSeen && !wasSeen) {
            EXPECT_NEAR(runner->Transform().Position().X, placeOf().X.ToFloat(), 1e-3f);
            EXPECT_NEAR(runner->Transform().Position().Z, placeOf().Z.ToFloat(), 1e-3f);
            // If he came back to the same spot, the two checks above would prove nothing.
            EXPECT_GT(Engine::Vector3::Distance(runner->Transform().Position(), former), 0.1f);
            return;
        }
        wasSeen = isSeen;
    }
    FAIL() << "nobody came back";
}

TEST_F(EntityViewTest, AnotherGameTakesThePlaceAndNothingStaysBehind) {
    // Counts every object in the active scene, the inactive ones too, since a forgotten object may
    // well be hidden.
    const auto count = [&] {
        std::size_t all = 0;
        for (const Engine::GameObject* const root : scene.application.Scenes().Active()->Roots())
            root->Visit(Engine::Search::Everything, [&](const Engine::GameObject&) { ++all; });
        return all;
    };
    Begin("Ferry", {"Ferry"}, 3);
    // Taken before the first tick, when the views have added nothing for the entities yet.
    const std::size_t before = count();
    std::size_t after = 0;
    for (int i = 0; i < 10; ++i) {
        for (int tick = 0; tick < 60; ++tick) Tick();
        const std::size_t now = count();
        EXPECT_GT(now, before);
        // The first pass has no earlier count to compare with. From then on each pass must end
        // with the same number.
        if (i > 0) EXPECT_EQ(now, after);
        after = now;
        Simulation::BotRound next(scene.runs.Assets(),
                                  {"Map/Obstacles/Ferry", Simulation::LevelType::Speed, 60}, 3);
        scene.views->Observe(&next.Game());
        // Changing the game alone has to remove what the views made for the other one, before the
        // next update.
        EXPECT_EQ(count(), before);
        next.Tick();
        scene.views->Update(0);
        EXPECT_TRUE(ObjectOf(Find<Simulation::ItemMove>(next.Frame())));
        // The other round dies at the end of this pass, so the views have to return to the first
        // game here.
        scene.views->Observe(&round->Game());
    }
}

}  // namespace
}  // namespace Fight
