#pragma once

#include "platform/lockstep/systems/BuiltInSignals.h"

namespace Lockstep {

// Makes the entities of the map, at the start and whenever the map changes.
class EntityPrototypeSystem : public SystemBase, public ISignalOnMapChanged {
public:
    void OnInit(FrameBase& frame) override;
    void OnMapChanged(FrameBase& frame, AssetRef<MapAsset> previousMap) override;
};

// Tells the other systems who came, who left and whose data arrived.
class PlayerConnectedSystem : public SystemBase {
public:
    void Update(FrameBase& frame) override;
};

// Moves bodies and tells who touches whom, see Physics3D.
class PhysicsSystem3D : public SystemBase {
public:
    void Update(FrameBase& frame) override;
    void Skip(FrameBase& frame) override;
};

// Places in a game's list of systems for parts of this layer that have nothing to do yet.
class CullingSystem3D : public SystemBase {};
class DebugCommandSystem : public SystemBase {};
class TreeDebuggerSystem : public SystemBase {};

}  // namespace Lockstep
