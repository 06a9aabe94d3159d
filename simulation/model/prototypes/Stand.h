#pragma once

#include <utility>

#include "platform/lockstep/numbers/FixedVector3.h"

namespace Simulation {

// Where a piece of a course lies. Pieces turn by quarters, so that all ground stays along the axes. MoveWith
// of a prototype takes its fields along, as their marks in the schema say.
struct Stand {
    Lockstep::FixedVector3 Position;
    int Quarters = 0;  // clockwise, as seen from above

    // A direction or a distance.
    Lockstep::FixedVector3 Turn(Lockstep::FixedVector3 way) const {
        for (int i = 0; i < Quarters; ++i) way = {way.Z, way.Y, -way.X};
        return way;
    }
    // A place, as seen from the start of the piece.
    Lockstep::FixedVector3 Place(const Lockstep::FixedVector3& place) const { return Position + Turn(place); }
    Lockstep::Fixed Degrees() const { return 90 * Quarters; }
    // Whether X and Z have changed places.
    bool IsAcross() const { return Quarters % 2 != 0; }
};

}  // namespace Simulation
