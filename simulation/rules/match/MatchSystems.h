#pragma once

#include "platform/lockstep/systems/BuiltInSignals.h"
#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Runs the match, and gives each player who comes a character.
class FightSystem : public Lockstep::SystemBase, public Lockstep::ISignalOnPlayerDataSet {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
    void Update(Lockstep::FrameBase& frame) override;
    void OnPlayerDataSet(Lockstep::FrameBase& frame, int player) override;
};

// The tutorial, on maps that have one.
class TeachSystem : public Lockstep::SystemBase,
                    public ISignalRoleSpawnCallback,
                    public ISignalGameStart2Inprogress,
                    public Lockstep::ISignalOnTriggerEnter3D,
                    public Lockstep::ISignalOnTriggerExit3D {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
    void Update(Lockstep::FrameBase& frame) override;
    void RoleSpawnCallback(Frame& frame, Lockstep::EntityRef roleEntity) override;
    void GameStart2Inprogress(Frame& frame) override;
    void OnTriggerEnter3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) override;
    void OnTriggerExit3D(Lockstep::FrameBase& frame, Lockstep::Trigger3D trigger) override;
};

// The task of a personal challenge.
class GTaskSystem : public Lockstep::SystemBase, public ISignalRoleSpawnCallback {
public:
    void OnInit(Lockstep::FrameBase& frame) override;
    void Update(Lockstep::FrameBase& frame) override;
    void RoleSpawnCallback(Frame& frame, Lockstep::EntityRef roleEntity) override;
};

}  // namespace Simulation
