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

// Something that stretches between the startPosition of a mover, which the rules leave at zero, and where it
// is, along some of the world's axes.
class ScaleFish final : public ObstacleView {
public:
    ScaleFish(Engine::GameObject& object, Lockstep::EntityRef entity, const Engine::Vector3& axis)
        : ObstacleView(object, entity, ObstacleShows::Instance().Of("ItemMove")), axis_(axis) {}

private:
    void OnCreated() override { startScale_ = Object().Transform().LocalScale(); }
    void OnUpdate() override;

    const Engine::Vector3 axis_;
    Engine::Vector3 startScale_;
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
