#pragma once

#include "zone/data/Moves.schema.h"
#include "zone/replica/ILayerZoneEntity.h"

namespace Varnis::Game3D::Slave::Helper {

using Orbel::Data::Helper::MoveResult;

// How a step has ended, and what was in its way.
struct MoveBlockResult {
    MoveResult result = MoveResult::MOVE_SMOOTH;
    // Null for nothing but the ground. Good until the zone goes on.
    ILayerZoneEntity* touched = nullptr;

    void Add(MoveResult flags) { result = result | flags; }
    // Whether it has one of these.
    bool HasFlag(MoveResult flags) const { return (result & flags) != MoveResult::MOVE_SMOOTH; }
};

}  // namespace Varnis::Game3D::Slave::Helper
