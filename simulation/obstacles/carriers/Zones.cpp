#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::Hit3D;

Lockstep::FixedVector3 AxisOf(const Frame& frame, const Hit3D& hit, const ItemAxis& axis) {
    return CustomUtilities::GetItemAxis(frame.Get<Lockstep::Transform3D>(hit.Entity), axis);
}

class ForceZone : public Ground {
public:
    void Stay(Frame& frame, Role& role, const Hit3D& hit) const override {
        const TriggerForce& zone = frame.Get<TriggerForce>(hit.Entity);
        RoleRules::AddForce(frame, role, AxisOf(frame, hit, zone.axis) * zone.pow, {});
    }
};

class VelocityZone : public Ground {
public:
    void Stay(Frame& frame, Role& role, const Hit3D& hit) const override {
        const TriggerExtraVelocity& zone = frame.Get<TriggerExtraVelocity>(hit.Entity);
        role.extraVelocity += AxisOf(frame, hit, zone.axis) * zone.speed;
    }
};

class SlipperyGround : public Ground {
public:
    bool Carries(const Frame& frame, Lockstep::EntityRef ground) const override {
        return !frame.Has<TriggerNoGround>(ground);
    }
};

}  // namespace

const Ground& ItemRules::GroundOf(std::type_identity<TriggerForce>) {
    static const ForceZone kind;
    return kind;
}
const Ground& ItemRules::GroundOf(std::type_identity<TriggerExtraVelocity>) {
    static const VelocityZone kind;
    return kind;
}
const Ground& ItemRules::GroundOf(std::type_identity<TriggerNoGround>) {
    static const SlipperyGround kind;
    return kind;
}

}  // namespace Simulation
