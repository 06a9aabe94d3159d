#pragma once

#include <memory>
#include <string>

#include "app/battle/view/FightController.h"
#include "platform/engine/scene/Component.h"
#include "simulation/headless/MatchSetup.h"
#include "tools/race/Autopilot.h"

namespace Race {

// Of the map with that name, "MillRace" or "Hammer". Raises an error when there is none.
Simulation::Course FindCourse(const std::string& name);

// A round on one course, without a match or a server around it. It needs a FightBase, and begins anew when it
// is over. As long as the player has not touched a key, somebody else plays for him.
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

// The scene of such a round.
void Build(Engine::Scenes& scenes, const Simulation::Course& course);

}  // namespace Race
