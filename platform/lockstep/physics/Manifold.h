#pragma once

#include "platform/lockstep/physics/Solid.h"

namespace Lockstep {

// Where two solids touch.
struct Manifold {
    struct Contact {
        FixedVector3 Point;  // on the surface of the second solid
        Fixed Depth;         // negative for a gap
    };

    Direction Normal;  // from the second solid to the first
    std::array<Contact, 4> Contacts;
    int Count = 0;
    int NearestCount = 0;  // how many of Contacts, from the first on, are where the solids are nearest

    Fixed Depth() const noexcept;          // the largest depth
    FixedVector3 Middle() const noexcept;  // of the nearest contacts
};

// Returns false when the solids are `reach` or more apart. With a negative reach, they have to overlap by
// more than that.
bool FindContacts(const Solid& first, const Solid& second, Fixed reach, Manifold& manifold) noexcept;

}  // namespace Lockstep
