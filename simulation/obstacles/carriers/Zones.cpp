#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::Hit3D;

Lockstep::FixedVector3 AxisOf(const Frame& frame, const Hit3D& hit, const ItemAxis& axis) {
    return CustomUtilities::GetItemAxis(frame.Get<Lockstep::Transform3D>(hit.Entity), axis);
}

}  // namespace

void ItemRules::OnCharacterStay(Frame& frame, TriggerForce& zone, EntityRef character, const Hit3D& hit) {
    RoleRules::AddForce(frame, frame.Get<Role>(character), AxisOf(frame, hit, zone.axis) * zone.pow, {});
}

void ItemRules::OnCharacterStay(Frame& frame, TriggerExtraVelocity& zone, EntityRef character,
                                const Hit3D& hit) {
    frame.Get<Role>(character).extraVelocity += AxisOf(frame, hit, zone.axis) * zone.speed;
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<TriggerNoGround>) {
    ground.Carries.push_back(
        [](const Frame& frame, EntityRef entity) { return !frame.Has<TriggerNoGround>(entity); });
}

}  // namespace Simulation
