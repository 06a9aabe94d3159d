#pragma once

#include "zone/replica/units/LayerObjectComponent.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

// Lets a unit hover in a band of heights, as long as the server wants. It rises and sinks by ZMove alone. A
// jump or a blow that throws it up plays out first.
class ZeroGravityFlyComponent : public LayerObjectComponentOf<LayerUnit> {
public:
    const TypeInfo& GetType() const override { return TypeOf<ZeroGravityFlyComponent>(); }

    bool IsStarted() const { return SyncableFields()->GetField<bool>(0); }
    // How far it stays above the ground, and the band.
    float LandOffset() const { return SyncableFields()->GetField<float>(1); }
    float MinPosZ() const { return SyncableFields()->GetField<float>(2); }
    float MaxPosZ() const { return SyncableFields()->GetField<float>(3); }

    // Rises with a speed per second, as far as the band, the ground and the ceiling let it.
    void ZMove(float speed, std::int32_t intervalMS);
    // What these leave of a distance. The ground counts most, then the ceiling.
    float FixDistance(float distance) const;

protected:
    void OnUpdate(std::int32_t intervalMS) override;

private:
    bool IsPaused() const;

    bool wasStarted_ = false;
};

}  // namespace Varnis::Game3D::Slave::Layer

DESCRIBE_TYPE(Varnis::Game3D::Slave::Layer::ZeroGravityFlyComponent);
