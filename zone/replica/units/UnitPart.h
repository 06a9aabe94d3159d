#pragma once

#include <algorithm>
#include <cstdint>
#include <limits>

#include "framework/core/base/Ref.h"

namespace Varnis::Game3D::Slave::Layer {

class LayerUnit;
class LayerZoneObject;

// The time after an interval. What goes on for weeks stops at the largest number.
constexpr std::int32_t TimeAfter(std::int32_t timeMS, std::int32_t intervalMS) noexcept {
    constexpr std::int64_t end = std::numeric_limits<std::int32_t>::max();
    return static_cast<std::int32_t>(std::min(std::int64_t{timeMS} + intervalMS, end));
}

// A skill or a buff of a unit. The unit holds its parts, and a part that it has given up holds the unit:
// whoever still has a skill can name whose it was.
class UnitPart {
public:
    explicit UnitPart(LayerUnit& owner) : owner_(&owner) {}
    UnitPart(const UnitPart&) = delete;
    UnitPart& operator=(const UnitPart&) = delete;

    LayerUnit& Owner() const noexcept { return *owner_; }

    // For the unit, when it gives the part up.
    void KeepOwner();

protected:
    ~UnitPart() = default;

private:
    LayerUnit* owner_;
    Ref<LayerZoneObject> kept_;
};

}  // namespace Varnis::Game3D::Slave::Layer
