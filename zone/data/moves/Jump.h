#pragma once

#include <optional>

#include "zone/data/UnitTemplates.schema.h"

namespace Orbel::Data::Helper {

// The start of a jump that a player asks for. The client begins the jump and the host checks it, both by this
// rule.
struct Jump {
    float ZSpeed;
    float Gravity;

    // Without a value if the unit cannot jump now: it has no ability to move, is in the air, or is in a state
    // that its player does not control. `zspeed` is at most what the template allows and `gravity` at least
    // that of the zone; these limits also replace values that are not finite.
    static std::optional<Jump> Of(const Template::UnitMotionAbility* motion, Misc::UnitActionStatus state,
                                  bool isInAir, float zspeed, float gravity, float zoneGravity);
};

}  // namespace Orbel::Data::Helper
