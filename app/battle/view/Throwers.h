#pragma once

#include <vector>

#include "app/battle/view/ObstacleView.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// What throws people gives way under them, and springs back.
class Thrower : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

protected:
    void OnUpdate() override;
    void OnDisabled() override { SetSquash(0); }

    // Seconds that it rests after each time.
    static constexpr float cdMax = 0.2f;
    float cd = 0;
    // Not while it springs already.
    void Squash();

private:
    void SetSquash(float depth);

    float squashLeft_ = 0;
};

// It throws whoever touches it. Each of them is shown at most once in half a second.
class EntityComponentbounce final : public Thrower {
public:
    using Thrower::Thrower;

private:
    struct Thrown {
        Lockstep::EntityRef Entity;
        float Left;  // seconds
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
