#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

class Mud : public Ground {
public:
    void Enter(Frame& frame, Role& role, const Lockstep::Hit3D& hit) const override {
        const ItemMud& mud = frame.Get<ItemMud>(hit.Entity);
        role.mudData.entity = hit.Entity;
        role.mudData.moveSpeedReduce = mud.moveSpeedReduce;
        role.mudData.jumpImpulseReduce = mud.jumpImpulseReduce;
    }
    void Leave(Role& role, EntityRef mud) const override {
        if (role.mudData.entity == mud) role.mudData.entity = {};
    }
    void Forget(Role& role) const override { role.mudData = {}; }

    void Walk(Frame& frame, Role& role) const override {
        MudData& mud = role.mudData;
        if (!mud.entity) return;
        if (frame.Exists(mud.entity))
            role.moveSpeed = Lockstep::FixedMath::Max(0, role.moveSpeed - mud.moveSpeedReduce);
        else
            mud.entity = {};
    }

    // Nor before the landing after a jump from there.
    bool AllowsRush(const Role& role) const override {
        return !role.mudData.entity && !role.mudData.isJumpFromMud;
    }
    Lockstep::Fixed JumpLoss(const Role& role) const override {
        return role.mudData.entity ? role.mudData.jumpImpulseReduce : 0;
    }
    void Jump(Role& role) const override {
        role.mudData.isJumpFromMud = static_cast<bool>(role.mudData.entity);
    }
    void Land(Role& role) const override { role.mudData.isJumpFromMud = false; }
};

}  // namespace

const Ground& ItemRules::GroundOf(std::type_identity<ItemMud>) {
    static const Mud kind;
    return kind;
}

}  // namespace Simulation
