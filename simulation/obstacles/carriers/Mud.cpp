#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::Fixed;

void ItemRules::OnCharacterEnter(Frame& frame, ItemMud& mud, EntityRef character,
                                 const Lockstep::Hit3D& hit) {
    MudData& data = frame.Get<Role>(character).mudData;
    data.entity = hit.Entity;
    data.moveSpeedReduce = mud.moveSpeedReduce;
    data.jumpImpulseReduce = mud.jumpImpulseReduce;
}

void ItemRules::OnCharacterExit(Frame& frame, ItemMud&, EntityRef character, const Lockstep::Hit3D& hit) {
    MudData& data = frame.Get<Role>(character).mudData;
    if (data.entity == hit.Entity) data.entity = {};
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemMud>) {
    ground.Walk.push_back([](Frame& frame, Role& role) {
        MudData& mud = role.mudData;
        if (mud.entity && !frame.Exists(mud.entity)) mud.entity = {};
        if (mud.entity) role.moveSpeed = Lockstep::FixedMath::Max(0, role.moveSpeed - mud.moveSpeedReduce);
    });
    // Characters cannot rush in mud, nor before they land after a jump from there.
    ground.AllowsRush.push_back(
        [](const Role& role) { return !role.mudData.entity && !role.mudData.isJumpFromMud; });
    ground.PushOff.push_back([](const Role& role, Fixed& impulse) {
        if (role.mudData.entity) impulse -= role.mudData.jumpImpulseReduce;
    });
    ground.Jump.push_back(
        [](Role& role) { role.mudData.isJumpFromMud = static_cast<bool>(role.mudData.entity); });
    ground.Land.push_back([](Role& role) { role.mudData.isJumpFromMud = false; });
    ground.Forget.push_back([](Role& role) { role.mudData = {}; });
}

}  // namespace Simulation
