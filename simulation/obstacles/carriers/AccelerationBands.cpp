#include "platform/lockstep/numbers/FixedMath.h"
#include "simulation/obstacles/carriers/Carriers.h"
#include "simulation/rules/match/GTaskRules.h"

namespace Simulation {
namespace {

using Lockstep::EntityRef;
using Lockstep::FixedMath::Max;
using Lockstep::FixedMath::Min;

class AccelerationBand : public Ground {
public:
    void Enter(Frame& frame, Role& role, const Lockstep::Hit3D& hit) const override {
        const ItemAccelerationBands& band = frame.Get<ItemAccelerationBands>(hit.Entity);
        AccelerationBandsData& data = role.accelerationBandsData;
        data.entity = hit.Entity;
        data.accelerated = band.accelerated;
        data.brake = band.brake;
        data.maxSpeed = band.maxSpeed;
        frame.Events.TriggerEnterAccelerationBandsEvent(role.PlayerRef);
        RoleRules::TaskUseItem(frame, role, GTaskItemType::AccelerationBands);
    }
    void Leave(Role& role, EntityRef band) const override {
        if (role.accelerationBandsData.entity == band) role.accelerationBandsData.entity = {};
    }
    void Forget(Role& role) const override { role.accelerationBandsData = {}; }

    // What it gained fades after it has left.
    void Walk(Frame& frame, Role& role) const override {
        AccelerationBandsData& data = role.accelerationBandsData;
        if (data.entity && !frame.Exists(data.entity)) data.entity = {};
        if (data.entity) {
            if (data.speed < data.maxSpeed)
                data.speed = Min(data.maxSpeed, data.speed + data.accelerated * frame.DeltaTime());
        } else if (data.speed > 0) {
            data.speed = Max(0, data.speed - data.brake * frame.DeltaTime());
        }
        role.moveSpeed = Max(0, role.moveSpeed + data.speed);
    }
};

}  // namespace

const Ground& ItemRules::GroundOf(std::type_identity<ItemAccelerationBands>) {
    static const AccelerationBand kind;
    return kind;
}

}  // namespace Simulation
