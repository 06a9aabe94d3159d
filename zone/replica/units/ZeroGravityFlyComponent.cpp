/*
 * Registers the type information of two components, sends changed component fields as an action,
 * and controls the height of a unit in zero-gravity flight. While the flight is on and not paused,
 * OnUpdate ends falling and holds the vertical speed at 0. Height changes go through ZMove, which
 * has FixDistance fit them between ground and ceiling.
 */
#include "zone/replica/units/ZeroGravityFlyComponent.h"

#include <algorithm>
#include <cmath>

#include "framework/core/components/ComponentTagAttribute.h"
#include "zone/data/moves/MoveHelper.h"
#include "zone/data/records/StateHelper.h"
#include "zone/messages/All.schema.h"
#include "zone/replica/LayerZone.h"

namespace Varnis {

using Game3D::Slave::Layer::LayerObjectComponent;
using Game3D::Slave::Layer::ZeroGravityFlyComponent;

const TypeInfo& TypeEntry<LayerObjectComponent>::Get() {
    // Created on first use and never destroyed, so the reference stays valid even while other
    // statics are destroyed at exit.
    static const auto& type = *new TypeInfo({
        .FullName = "Varnis.Game3D.Slave.Layer.LayerObjectComponent",
        .Base = &TypeOf<Components::IDataSyncComponent>,
    });
    return type;
}

const TypeInfo& TypeEntry<ZeroGravityFlyComponent>::Get() {
    static const auto& type = *new TypeInfo({
        .FullName = "Varnis.Game3D.Slave.Layer.LayerUnit+ZeroGravityFlyComponent",
        .Base = &TypeOf<LayerObjectComponent>,
        .Create = [] { return Value(MakeRef<ZeroGravityFlyComponent>()); },
        .Attributes = []() -> const AttributeList& {
            static const auto& marks =
                *new AttributeList{MakeRef<Components::ComponentTagAttribute>(1, "无重力飞行")};
            return marks;
        },
    });
    return type;
}

}  // namespace Varnis

namespace Varnis::Game3D::Slave::Layer {

void LayerObjectComponent::FlushFieldChange() {
    if (!EnableSyncableFields()) return;
    const Ref<BitSetFields> changed = SyncableFields()->Flush();
    if (!changed) return;
    const auto action = MakeRef<ComponentFieldChangeAction>();
    action->ComponentTag = Tag();
    action->Fields = changed;
    Owner()->Parent().SendAction(action);
}

void ZeroGravityFlyComponent::OnUpdate(std::int32_t intervalMS) {
    LayerObjectComponent::OnUpdate(intervalMS);
    LayerUnit& unit = *Owner();
    const bool isStarted = IsStarted();
    if (isStarted && !wasStarted_) {
        unit.LocalPos().SetSpeedZ(0);
        // Even a zero move passes through FixDistance, so a unit that starts below the landing
        // offset is lifted to it if there is room.
        ZMove(0, 0);
    }
    if (isStarted) {
        // Leaves wasStarted_ untouched, so a start that falls into a pause is repeated until an
        // update gets past this point.
        if (IsPaused()) return;
        unit.EndFallingDown();
        unit.LocalPos().SetSpeedZ(0);
    }
    wasStarted_ = isStarted;
}

bool ZeroGravityFlyComponent::IsPaused() const {
    const LayerUnit& unit = *Owner();
    // A unit in the falling state that still rises counts as paused; otherwise OnUpdate would cut
    // its rise short.
    return StateHelper::NotControllable(unit.CurrentState()) ||
           (unit.IsFallingDown() && unit.LocalPos().SpeedZ() > 0);
}

void ZeroGravityFlyComponent::ZMove(float speed, std::int32_t intervalMS) {
    const float distance = FixDistance(Orbel::Data::Helper::MoveHelper::GetDistance(intervalMS, speed));
    if (std::abs(distance) > 0.01f) Owner()->LocalPos().Fly(distance);
}

float ZeroGravityFlyComponent::FixDistance(float distance) const {
    const LayerUnit& unit = *Owner();
    const float z = unit.Z();
    float underside, ground, ceiling;
    unit.Parent().Terrain3D()->TryGetVoxelUpRange(unit.Position(), underside, ground, ceiling);
    // Later limits override earlier ones, so the order matters: the ceiling beats the landing
    // offset, and the ground beats them all. Within MinPosZ and MaxPosZ, with z and ground 10,
    // offset 2, ceiling 13 and body height 2, a distance of 0 becomes 2 and then 1.
    distance = std::min(distance, MaxPosZ() - z);
    distance = std::max(distance, MinPosZ() - z);
    distance = std::max(distance, ground + LandOffset() - z);
    distance = std::min(distance, ceiling - unit.BodyHeight() - z);
    return std::max(distance, ground - z);
}

}  // namespace Varnis::Game3D::Slave::Layer
