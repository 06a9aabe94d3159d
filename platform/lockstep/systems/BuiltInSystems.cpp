/*
 * Connects the frame's own work to the order of the system list: map entities, changes of players
 * and the physics step each happen when their system has its turn.
 */
#include "platform/lockstep/systems/BuiltInSystems.h"

#include "platform/lockstep/physics/Physics3D.h"

namespace Lockstep {

void EntityPrototypeSystem::OnInit(FrameBase& frame) {
    frame.CreateMapEntities();
}

void EntityPrototypeSystem::OnMapChanged(FrameBase& frame, AssetRef<MapAsset>) {
    frame.CreateMapEntities();
}

void PlayerConnectedSystem::Update(FrameBase& frame) {
    // Players come and go only in frames that are not predicted.
    if (frame.IsPredicted()) return;
    const PlayerChanges changes = frame.Changes();
    // A run that goes on from a snapshot hears once more of players who are there already.
    for (int player = 0; player < MaxPlayers; ++player) {
        // Each player has one bit: Connected = 5 means players 0 and 2. Leaving is handled before
        // coming, so both can happen to one player in a tick.
        if (changes.Disconnected >> player & 1 && frame.IsPlayerConnected(player)) {
            frame.SetPlayerConnected(player, false);
            frame.BuiltIn().OnPlayerDisconnected(player);
        }
        if (changes.Connected >> player & 1 && !frame.IsPlayerConnected(player)) {
            frame.SetPlayerConnected(player, true);
            frame.BuiltIn().OnPlayerConnected(player);
        }
        if (changes.DataSet >> player & 1) frame.BuiltIn().OnPlayerDataSet(player);
    }
}

void PhysicsSystem3D::Update(FrameBase& frame) {
    frame.Physics().Step();
}

void PhysicsSystem3D::Skip(FrameBase& frame) {
    frame.Physics().SkipStep();
}

}  // namespace Lockstep
