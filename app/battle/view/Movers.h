#pragma once

#include "app/battle/view/ObstacleView.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/ViewEvents.schema.h"

namespace Fight {

// Hums while it moves.
class EntityComponentItemMove final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;
};

// Hums all the time, as a fan does.
class AlwaysHums final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override { Hum(true); }
};

// Swishes at each end of its swing, once it has passed through the middle.
class EntityComponentItemPendulum final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;

    float lastSinValue_ = 0;
    bool canPlayAudio_ = false;
};

// Lets stones in.
class EntityComponentItemRollStone final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnCreated() override;
    void OnBirth(Simulation::EventItemRollStoneBirthEvent& event);
};

// Shows its children only while it is active.
class EntityComponentItemParent final : public ObstacleView {
public:
    using ObstacleView::ObstacleView;

private:
    void OnUpdate() override;

    bool lastActive_ = false;
};

}  // namespace Fight
