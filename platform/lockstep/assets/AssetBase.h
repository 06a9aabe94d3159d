#pragma once

#include <memory>
#include <string>
#include <vector>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/prototypes/Prototype.h"

namespace Lockstep {

// Settings and data that the rules only read. The database that holds an asset fills in both fields.
class AssetBase {
public:
    virtual ~AssetBase() = default;

    AssetGuid Guid;
    std::string Path;
};

// How large the world of a run is, and the names of the layers of its colliders, by their index.
class SimulationConfig : public AssetBase {
public:
    // Where a runtime configuration names none.
    static constexpr AssetGuid Default{1};

    int EntityCapacity = 2048;
    std::vector<std::string> Layers;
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
};

// Names what shows an entity on the screen. The simulation does not look into it.
class EntityView : public AssetBase {};

}  // namespace Lockstep
