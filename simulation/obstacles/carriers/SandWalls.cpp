#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/CharacterParts.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

void Release(SanWallData& wall) {
    wall.entity = {};
    wall.time = 0;
}

}  // namespace

void ItemRules::OnCharacterEnter(Frame& frame, ItemSandWall& wall, EntityRef character,
                                 const Lockstep::Hit3D& hit) {
    Role& role = frame.Get<Role>(character);
    if (role.sanWallData.entity == hit.Entity) return;
    role.sanWallData = {.entity = hit.Entity, .brake = wall.brake, .speed = wall.speed, .time = wall.time};
    BodyOf(frame, role).Velocity = {};
}

void ItemRules::OnCharacterExit(Frame& frame, ItemSandWall&, EntityRef character, const Lockstep::Hit3D&) {
    Release(frame.Get<Role>(character).sanWallData);
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemSandWall>) {
    ground.Hold.push_back([](Frame& frame, Role& role) {
        SanWallData& wall = role.sanWallData;
        if (!wall.entity) return;
        if (!frame.Exists(wall.entity)) return Release(wall);
        wall.time -= frame.DeltaTime();
        if (wall.time > 0) wall.speed -= frame.DeltaTime() * wall.brake;
        role.moveSpeed = wall.time > 0 ? Lockstep::FixedMath::Max(0, wall.speed) : 0;
        // Characters do not fall inside the wall.
        role.moveDirect.Y = 0;
        ControllerOf(frame, role).Velocity.Y = 0;
    });
}

}  // namespace Simulation
