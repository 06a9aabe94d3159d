#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {
namespace {

using Lockstep::Fixed;

class Trampoline : public Ground {
public:
    void Stay(Frame& frame, Role& role, const Lockstep::Hit3D& hit) const override {
        if (role.trampolineData.IsTrampolineed) return;
        role.trampolineData = {.IsTrampolineed = true, .cd = Fixed::Half};
        BodyOf(frame, role).Velocity.Y = 0;
        ControllerOf(frame, role).Velocity.Y = 0;
        const ItemTrampoline& item = frame.Get<ItemTrampoline>(hit.Entity);
        const auto axis =
            CustomUtilities::GetItemAxis(frame.Get<Lockstep::Transform3D>(hit.Entity), item.axis);
        const bool isRushed = RoleRules::Is(role, RoleRules::IsRushed);
        RoleRules::AddForce(frame, role, axis * (isRushed ? item.rushPower : item.normalPower), {});
        role.jumpData.doubleJump = true;
        RoleRules::RushCancelPre(frame, role, true);
        RoleRules::CancelHit(frame, role);
        RoleRules::TaskUseItem(frame, role, GTaskItemType::Trampoline);
        frame.Events.TrampolineEvent(hit.Entity, hit.Point);
    }
    void Leave(Role& role, Lockstep::EntityRef) const override { role.trampolineData.IsTrampolineed = false; }

    // It throws again after a while, also somebody who never left.
    void Hold(Frame& frame, Role& role) const override {
        TrampolineData& data = role.trampolineData;
        if (data.cd <= 0) return;
        data.cd -= frame.DeltaTime();
        if (data.cd <= 0) data = {};
    }
    bool AllowsJump(const Frame&, const Role& role) const override {
        return !role.trampolineData.IsTrampolineed;
    }
};

}  // namespace

const Ground& ItemRules::GroundOf(std::type_identity<ItemTrampoline>) {
    static const Trampoline kind;
    return kind;
}

}  // namespace Simulation
