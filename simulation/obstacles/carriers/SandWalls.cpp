#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/characters/CharacterParts.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;

class SandWall : public Ground {
public:
    void Enter(Frame& frame, Role& role, const Lockstep::Hit3D& hit) const override {
        if (role.sanWallData.entity == hit.Entity) return;
        const ItemSandWall& wall = frame.Get<ItemSandWall>(hit.Entity);
        role.sanWallData = {
            .entity = hit.Entity, .brake = wall.brake, .speed = wall.speed, .time = wall.time};
        BodyOf(frame, role).Velocity = {};
    }
    void Leave(Role& role, EntityRef) const override {
        role.sanWallData.entity = {};
        role.sanWallData.time = 0;
    }

    void Hold(Frame& frame, Role& role) const override {
        SanWallData& wall = role.sanWallData;
        if (!wall.entity) return;
        if (!frame.Exists(wall.entity)) return Leave(role, wall.entity);
        wall.time -= frame.DeltaTime();
        if (wall.time > 0) wall.speed -= frame.DeltaTime() * wall.brake;
        role.moveSpeed = wall.time > 0 ? Lockstep::FixedMath::Max(0, wall.speed) : 0;
        // Nobody falls in there.
        role.moveDirect.Y = 0;
        ControllerOf(frame, role).Velocity.Y = 0;
    }
};

}  // namespace

const Ground& ItemRules::GroundOf(std::type_identity<ItemSandWall>) {
    static const SandWall kind;
    return kind;
}

}  // namespace Simulation
