#pragma once

#include <optional>

#include "zone/data/UnitTemplates.schema.h"

namespace Orbel::Data::Helper {

// How a unit leaves the ground when its player wants it to. Its client begins the jump, and its host allows
// it, by the same rule.
struct Jump {
    float ZSpeed;
    float Gravity;

    // Nothing for a unit that cannot jump now: it has no motion, can do nothing, or is in the air. It may
    // jump lower than it can, and fall faster; what is no number leaves both as they are.
    static std::optional<Jump> Of(const Template::UnitMotionAbility* motion, Misc::UnitActionStatus state,
                                  bool isInAir, float zspeed, float gravity, float zoneGravity);
};

}  // namespace Orbel::Data::Helper
