#pragma once

#include <cmath>

#include "base/geometry/Vector3.h"
#include "protocol/messages/gate/GateRecords.schema.h"

namespace Gate::Data {

// What clients and the host know of an object in a channel. An ObjectSyncState tells how it has changed.
struct ObjectState {
    Varnis::Geometry::Vector3 Position;
    float Direction = 0;
    float MoveSpeedSEC = 0;
    std::int32_t State = 0;
    Varnis::Text StateAction;

    void Take(const ObjectSyncState& sync) {
        sync.TrySync(Position, Direction, MoveSpeedSEC, State, StateAction);
    }
    // Puts into `sync` what has changed since the last call with the same `sync`. False if nothing has.
    bool Tell(ObjectSyncState& sync, std::uint32_t objectID) const {
        return sync.TryUpdate(objectID, Position, Direction, MoveSpeedSEC, State, StateAction) != 0;
    }

    // Whether all numbers are finite. A server ignores any other state.
    bool IsFinite() const {
        return std::isfinite(Position.X) && std::isfinite(Position.Y) && std::isfinite(Position.Z) &&
               std::isfinite(Direction) && std::isfinite(MoveSpeedSEC);
    }

    bool operator==(const ObjectState&) const = default;
};

}  // namespace Gate::Data
