#pragma once

#include <vector>

#include "app/battle/view/ObstacleView.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Base for obstacles that throw players. They are squashed, and spring back.
class Thrower : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

protected:
    void OnUpdate() override;
    void OnDisabled() override { SetSquash(0); }

    // Seconds until the next throw is shown.
    static constexpr float cdMax = 0.2f;
    float cd = 0;
    // Does nothing while the object still springs back.
    void Squash();

private:
    void SetSquash(float depth);

    float squashLeft_ = 0;
};

// An obstacle that throws players who touch it. Throws of the same player are shown at most twice a second.
class EntityComponentbounce final : public Thrower {
public:
    using Thrower::Thrower;

private:
    struct Thrown {
        Lockstep::EntityRef Entity;
        float Left;  // seconds until a throw of this player is shown again
    };

    void OnCreated() override;
    void OnUpdate() override;
    void OnBounce(Simulation::EventBounceEvent& event);

    std::vector<Thrown> thrown_;
};

class EntityComponentItemTrampoline final : public Thrower {
public:
    using Thrower::Thrower;

private:
    void OnCreated() override;
    void OnTrampoline(Simulation::EventTrampolineEvent& event);
};

}  // namespace Fight
