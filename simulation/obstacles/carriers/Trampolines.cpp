#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/CharacterParts.h"
#include "simulation/rules/characters/RoleRules.h"
#include "simulation/rules/match/GTaskRules.h"
#include "simulation/rules/utilities/CustomUtilities.h"

namespace Simulation {

using Lockstep::EntityRef;

void ItemRules::OnCharacterStay(Frame& frame, ItemTrampoline& item, EntityRef character,
                                const Lockstep::Hit3D& hit) {
    Role& role = frame.Get<Role>(character);
    if (role.trampolineData.IsTrampolineed) return;
    role.trampolineData = {.IsTrampolineed = true, .cd = Lockstep::Fixed::Half};
    BodyOf(frame, role).Velocity.Y = 0;
    ControllerOf(frame, role).Velocity.Y = 0;
    const auto axis = CustomUtilities::GetItemAxis(frame.Get<Lockstep::Transform3D>(hit.Entity), item.axis);
    const bool isRushed = RoleRules::Is(role, RoleRules::IsRushed);
    RoleRules::AddForce(frame, role, axis * (isRushed ? item.rushPower : item.normalPower), {});
    role.jumpData.doubleJump = true;
    RoleRules::RushCancelPre(frame, role, true);
    RoleRules::CancelHit(frame, role);
    RoleRules::TaskUseItem(frame, role, GTaskItemType::Trampoline);
    frame.Events.TrampolineEvent(hit.Entity, hit.Point);
}

void ItemRules::OnCharacterExit(Frame& frame, ItemTrampoline&, EntityRef character, const Lockstep::Hit3D&) {
    frame.Get<Role>(character).trampolineData.IsTrampolineed = false;
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemTrampoline>) {
    // After a while the trampoline throws a character again, even if it has never left.
    ground.Hold.push_back([](Frame& frame, Role& role) {
        TrampolineData& data = role.trampolineData;
        if (data.cd <= 0) return;
        data.cd -= frame.DeltaTime();
        if (data.cd <= 0) data = {};
    });
    ground.AllowsJump.push_back(
        [](const Frame&, const Role& role) { return !role.trampolineData.IsTrampolineed; });
}

}  // namespace Simulation
