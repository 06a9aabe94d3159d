#pragma once

#include <utility>

#include "platform/lockstep/numbers/FixedVector3.h"

namespace Simulation {

// The place of a piece of a course. Pieces turn by quarters, so that all ground stays along the axes.
// MoveWith of a prototype moves and turns its fields with the piece, as their marks in the schema say.
struct Stand {
    Lockstep::FixedVector3 Position;
    int Quarters = 0;  // clockwise, as seen from above

    // Turns a direction or a distance with the piece.
    Lockstep::FixedVector3 Turn(Lockstep::FixedVector3 way) const {
        for (int i = 0; i < Quarters; ++i) way = {way.Z, way.Y, -way.X};
        return way;
    }
    // Moves and turns a place that counts from the start of the piece.
    Lockstep::FixedVector3 Place(const Lockstep::FixedVector3& place) const { return Position + Turn(place); }
    Lockstep::Fixed Degrees() const { return 90 * Quarters; }
    // Whether X and Z have changed places.
    bool IsAcross() const { return Quarters % 2 != 0; }
};

}  // namespace Simulation
