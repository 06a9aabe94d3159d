#pragma once

#include "framework/core/base/Ref.h"

namespace Varnis::Game3D::Slave::Layer {

class LayerUnit;
class LayerZoneObject;

// A skill or a buff of a unit. The unit owns its parts. A part that was removed from the unit keeps the unit
// in memory instead, so that Owner stays valid.
class UnitPart {
public:
    explicit UnitPart(LayerUnit& owner) : owner_(&owner) {}
    UnitPart(const UnitPart&) = delete;
    UnitPart& operator=(const UnitPart&) = delete;

    LayerUnit& Owner() const noexcept { return *owner_; }

    // Called by the unit when it removes this part.
    void KeepOwner();

protected:
    ~UnitPart() = default;

private:
    LayerUnit* owner_;
    Ref<LayerZoneObject> kept_;
};

}  // namespace Varnis::Game3D::Slave::Layer
