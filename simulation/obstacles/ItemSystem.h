#pragma once

#include "platform/lockstep/entities/ComponentSignals.h"
#include "platform/lockstep/systems/BuiltInSignals.h"
#include "simulation/model/Movers.schema.h"
#include "simulation/model/systems/Systems.h"
#include "simulation/rules/characters/RoleSystem.h"

namespace Simulation {

// Advances the clock of the match, by which all rules go, and runs all obstacles, kind by kind.
class ItemSystem : public RoundSystem,
                   public Lockstep::ISignalOnCollisionEnter3D,
                   public Lockstep::ISignalOnCollision3D,
                   public Lockstep::ISignalOnTriggerEnter3D,
                   public Lockstep::ISignalOnComponentRemoved<ItemPipeline> {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
    void Update(Lockstep::FrameBase& frame) override;
    // Takes away what obstacles have thrown onto the course.
    void EndRound(Frame& frame) override;

    // An entity with several kinds of obstacles is told of a contact once for each of them.
    void OnCollisionEnter3D(Lockstep::FrameBase& frame, Lockstep::Collision3D collision) override;
    void OnCollision3D(Lockstep::FrameBase& frame, Lockstep::Collision3D collision) override;
    void OnTriggerEnter3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) override;
    void OnRemoved(Lockstep::FrameBase& frame, Lockstep::EntityRef entity, ItemPipeline* pipe) override;
};

// Runs obstacles that follow what has moved in this tick.
class LastSystem : public Lockstep::SystemBase {
public:
    void Update(Lockstep::FrameBase& frame) override;
};

// What obstacles do to the characters that touch them, for RoleSystem.
ContactRoutes ObstacleRoutes();

}  // namespace Simulation
