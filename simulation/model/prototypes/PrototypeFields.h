#pragma once

#include <vector>

#include "platform/lockstep/numbers/FixedVector3.h"
#include "platform/lockstep/prototypes/Prototype.h"

// What designers write differently from how a frame holds it. Rotations are angles in degrees, and lists are
// vectors.
namespace Simulation {

struct Stand;

// An entity of the same map, counted from 1; 0 for none. In a prototype that stands alone, 1 is its entity.
struct MapEntityId {
    std::int32_t Value = 0;

    friend constexpr bool operator==(MapEntityId, MapEntityId) noexcept = default;
};

template <class TKey, class TValue>
class DictionaryEntry_Prototype : public Lockstep::DictionaryEntryPrototype {
public:
    TKey Key{};
    TValue Value{};
};

}  // namespace Simulation
