/*
 * Decides whether a unit may jump, and limits the requested speed and gravity to what its motion
 * ability and the zone allow.
 */
#include "zone/data/moves/Jump.h"

#include <algorithm>
#include <cmath>

#include "zone/data/records/StateHelper.h"

namespace Orbel::Data::Helper {

std::optional<Jump> Jump::Of(const Template::UnitMotionAbility* motion, Misc::UnitActionStatus state,
                             bool isInAir, float zspeed, float gravity, float zoneGravity) {
    if (motion == nullptr || isInAir || !Misc::StateHelper::IsControllable(state)) return std::nullopt;
    // A negative limit becomes 0, since std::clamp needs a lower bound that is not above the upper
    // one.
    const float most = std::max(motion->JumpZSpeed, 0.0F);
    // With a limit of 8, a request of 12 gives 8, -3 gives 0 and NaN gives 8. Gravity can only be
    // raised above that of the zone.
    return Jump{std::isfinite(zspeed) ? std::clamp(zspeed, 0.0F, most) : most,
                std::isfinite(gravity) ? std::max(gravity, zoneGravity) : zoneGravity};
}

}  // namespace Orbel::Data::Helper
