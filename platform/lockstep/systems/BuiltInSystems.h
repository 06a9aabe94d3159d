#pragma once

#include "platform/lockstep/systems/BuiltInSignals.h"

namespace Lockstep {

// Makes the entities of the map, at the start and whenever the map changes.
class EntityPrototypeSystem : public SystemBase, public ISignalOnMapChanged {
public:
    void OnInit(FrameBase& frame) override;
    void OnMapChanged(FrameBase& frame, AssetRef<MapAsset> previousMap) override;
};

// Raises the signals for players who came or left, and for player data that arrived.
class PlayerConnectedSystem : public SystemBase {
public:
    void Update(FrameBase& frame) override;
};

// Moves bodies and raises the signals for collisions and triggers, see Physics3D.
class PhysicsSystem3D : public SystemBase {
public:
    void Update(FrameBase& frame) override;
    void Skip(FrameBase& frame) override;
};

// These systems do nothing. They keep places in a game's list for parts of this layer that do not exist yet.
class CullingSystem3D : public SystemBase {};
class DebugCommandSystem : public SystemBase {};
class TreeDebuggerSystem : public SystemBase {};

}  // namespace Lockstep
