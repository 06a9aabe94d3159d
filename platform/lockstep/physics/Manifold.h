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
    int Count = 0;
    std::array<Contact, 4> Contacts;

    Fixed Depth() const noexcept;  // the largest one
    FixedVector3 AveragePoint() const noexcept;
};

// Gives false when they are `reach` or more apart. With a negative reach, they have to overlap by more than
// that.
bool FindContacts(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept;

}  // namespace Lockstep
