#pragma once

#include <cstdint>
#include <string>

#include "platform/lockstep/assets/AssetGuid.h"
#include "platform/lockstep/physics/Contacts3D.h"

namespace Lockstep {

class AssetBase;

// Names a layer of colliders: its index in SimulationConfig::Layers. Masks have a bit for each layer.
struct Layer3D {
    std::int32_t Index = 0;

    friend constexpr bool operator==(Layer3D, Layer3D) noexcept = default;
};

// A part of the map that never moves, and is no entity: ground, walls, and areas as triggers. Contacts name
// it by its index in the map.
struct StaticCollider3D {
    std::string Name;
    std::string Tag;
    Layer3D Layer;
    bool IsTrigger = false;
    FixedVector3 Position;
    FixedVector3 Rotation;  // in degrees
    Shape3D Shape{};
    AssetRef<AssetBase> Asset;  // what the rules want to know of it, such as how slippery it is
};

}  // namespace Lockstep
