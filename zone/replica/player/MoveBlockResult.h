#pragma once

#include "zone/data/Moves.schema.h"
#include "zone/replica/ILayerZoneEntity.h"

namespace Varnis::Game3D::Slave::Helper {

using Orbel::Data::Helper::MoveResult;

// The result of a step, and what was in its way.
struct MoveBlockResult {
    MoveResult result = MoveResult::MOVE_SMOOTH;
    // Null if nothing except the ground was in the way. Valid until the next update of the zone.
    ILayerZoneEntity* touched = nullptr;

    void Add(MoveResult flags) { result = result | flags; }
    // Whether the result has at least one of these flags.
    bool HasFlag(MoveResult flags) const { return (result & flags) != MoveResult::MOVE_SMOOTH; }
};

}  // namespace Varnis::Game3D::Slave::Helper
