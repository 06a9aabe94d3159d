#pragma once

#include "app/battle/view/ObstacleView.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// An obstacle that hums while it moves.
class EntityComponentItemMove final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;
};

// An obstacle that hums all the time, such as a fan.
class AlwaysHums final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override { Hum(true); }
};

// A pendulum that swishes at each end of its swing.
class EntityComponentItemPendulum final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;

    float lastSinValue_ = 0;
    bool canPlayAudio_ = false;
};

// Plays an effect when the entity lets a new stone in.
class EntityComponentItemRollStone final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnBirth(Simulation::EventItemRollStoneBirthEvent& event);
};

// Shows the children of its object only while the entity is active.
class EntityComponentItemParent final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;

    bool lastActive_ = false;
};

}  // namespace Fight
