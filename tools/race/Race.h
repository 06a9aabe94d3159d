#pragma once

#include <memory>
#include <string>

#include "app/battle/view/FightController.h"
#include "platform/engine/scene/Component.h"
#include "simulation/headless/MatchSetup.h"
#include "tools/race/Autopilot.h"

namespace Race {

// The course of the map with this name, such as "MillRace" or "Hammer". Raises an error if there is none.
Simulation::Course FindCourse(const std::string& name);

// A round on one course, without a match or a server. It needs a FightBase, and begins again when it is over.
// An Autopilot plays until the player touches a key.
class Round final : public Engine::Component {
public:
    Round(Engine::GameObject& object, const Simulation::Course& course)
        : Component(object), course_(course) {}

private:
    void OnCreated() override;
    void OnUpdate() override;
    void OnDestroyed() override;

    void Prepare() const;

    const Simulation::Course course_;
    Engine::Handle<Fight::FightController> controller_;
    Autopilot autopilot_;
    Simulation::EGameplayState state_{};
    bool isOver_ = false;
    float sinceEnd_ = 0;
};

// Builds the scene of such a round.
void Build(Engine::Scenes& scenes, const Simulation::Course& course);

}  // namespace Race
