#pragma once

#include "framework/core/base/Ref.h"

namespace Varnis::Game3D::Slave::Layer {

class LayerUnit;
class LayerZoneObject;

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
