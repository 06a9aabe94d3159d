#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/physics/StaticCollider3D.h"
#include "platform/lockstep/prototypes/Prototype.h"

namespace Lockstep {

// Settings and data that the rules only read. The database that holds an asset fills in both fields.
class AssetBase {
public:
    virtual ~AssetBase() = default;

    AssetGuid Guid;
    std::string Path;
};

// Colliders on `Layer` and colliders on the layers in `With` touch each other.
struct LayerCollisions {
    std::string Layer;
    std::vector<std::string> With;
};

// How large the world of a run is, and what all its colliders and bodies have in common.
class SimulationConfig : public AssetBase {
public:
    // The id of the settings for runs whose configuration names none.
    static constexpr AssetGuid Default{1};

    int EntityCapacity = 2048;
    std::vector<std::string> Layers;          // names of the layers for colliders, by index
    std::vector<LayerCollisions> Collisions;  // without any, all layers touch each other
    FixedVector3 Gravity{0, -10, 0};          // of all bodies, in metres per second squared
};

// An entity as a designer made it, to be created as often as the rules like.
class EntityPrototype : public AssetBase {
public:
    std::unique_ptr<EntityPrototypeContainer> Components;
};

class MapAsset : public AssetBase {
public:
    // In the order in which they are created.
    std::vector<std::unique_ptr<EntityPrototypeContainer>> Entities;
    std::vector<StaticCollider3D> StaticColliders;
};

// Names what shows an entity on the screen. The simulation does not look into it.
class EntityView : public AssetBase {};

}  // namespace Lockstep
