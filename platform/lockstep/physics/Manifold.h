#pragma once

#include "platform/lockstep/physics/Solid.h"

namespace Lockstep {

// Where two solids touch.
struct Manifold {
    struct Contact {
        FixedVector3 Point;  // on the surface of the second one
        Fixed Depth;         // negative for what lies between them
    };

    Direction Normal;  // from the second one to the first
    std::array<Contact, 4> Contacts;
    int Count = 0;
    int NearestCount = 0;  // of the first ones, where the two are nearest to each other

    Fixed Depth() const noexcept;          // the largest one
    FixedVector3 Middle() const noexcept;  // of those where they are nearest
};

// Gives false when they are `reach` or more apart. With a negative reach, they have to overlap by more than
// that.
bool FindContacts(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept;

}  // namespace Lockstep
