#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/match/GTaskRules.h"

namespace Simulation {

using Lockstep::EntityRef;
using Lockstep::FixedMath::Max;
using Lockstep::FixedMath::Min;

void ItemRules::OnCharacterEnter(Frame& frame, ItemAccelerationBands& band, EntityRef character,
                                 const Lockstep::Hit3D& hit) {
    Role& role = frame.Get<Role>(character);
    AccelerationBandsData& data = role.accelerationBandsData;
    data.entity = hit.Entity;
    data.accelerated = band.accelerated;
    data.brake = band.brake;
    data.maxSpeed = band.maxSpeed;
    frame.Events.TriggerEnterAccelerationBandsEvent(role.PlayerRef);
    RoleRules::TaskUseItem(frame, role, GTaskItemType::AccelerationBands);
}

void ItemRules::OnCharacterExit(Frame& frame, ItemAccelerationBands&, EntityRef character,
                                const Lockstep::Hit3D& hit) {
    AccelerationBandsData& data = frame.Get<Role>(character).accelerationBandsData;
    if (data.entity == hit.Entity) data.entity = {};
}

void ItemRules::AddGround(GroundRules& ground, std::type_identity<ItemAccelerationBands>) {
    // The speed that a character has gained fades after it has left the band.
    ground.Walk.push_back([](Frame& frame, Role& role) {
        AccelerationBandsData& band = role.accelerationBandsData;
        if (band.entity && !frame.Exists(band.entity)) band.entity = {};
        if (band.entity) {
            if (band.speed < band.maxSpeed)
                band.speed = Min(band.maxSpeed, band.speed + band.accelerated * frame.DeltaTime());
        } else if (band.speed > 0) {
            band.speed = Max(0, band.speed - band.brake * frame.DeltaTime());
        }
        role.moveSpeed = Max(0, role.moveSpeed + band.speed);
    });
    ground.Forget.push_back([](Role& role) { role.accelerationBandsData = {}; });
}

}  // namespace Simulation
