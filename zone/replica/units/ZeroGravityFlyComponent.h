#pragma once

#include "zone/replica/units/LayerObjectComponent.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// Lets a unit hover between two heights, as long as the server wants it. Only ZMove makes the unit rise and
// sink. If the unit jumps or is thrown up, that movement is finished first.
class ZeroGravityFlyComponent : public LayerObjectComponentOf<LayerUnit> {
public:
    const TypeInfo& GetType() const override { return TypeOf<ZeroGravityFlyComponent>(); }

    bool IsStarted() const { return SyncableFields()->GetField<bool>(0); }
    // The least distance from the ground, and the heights between which the unit stays.
    float LandOffset() const { return SyncableFields()->GetField<float>(1); }
    float MinPosZ() const { return SyncableFields()->GetField<float>(2); }
    float MaxPosZ() const { return SyncableFields()->GetField<float>(3); }

    // Rises at a speed per second, as far as the heights, the ground and the ceiling allow.
    void ZMove(float speed, std::int32_t intervalMS);
    // The part of a distance that these limits allow. The ground matters most, then the ceiling.
    float FixDistance(float distance) const;

protected:
    void OnUpdate(std::int32_t intervalMS) override;

private:
    bool IsPaused() const;

    bool wasStarted_ = false;
};

}  // namespace Varnis::Game3D::Slave::Layer

DESCRIBE_TYPE(Varnis::Game3D::Slave::Layer::ZeroGravityFlyComponent);
