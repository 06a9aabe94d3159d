#pragma once

#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/UnitTemplates.schema.h"

namespace Orbel::Data::Template {

// Whether a skill or spell of `unit` that is meant for `expected` may hit a target. `isSelf` tells that the
// target is the unit itself, `isFriend` that both are on the same side, which also holds for the unit itself.
inline bool IsTarget(SkillTemplate_CastTarget expected, const UnitInfo& unit, bool isSelf, bool isFriend) {
    using enum SkillTemplate_CastTarget;
    switch (expected) {
        case Enemy:
            return !isFriend;
        case Alias:
        case AlliesExcludeSelf:
            return isFriend && !isSelf;
        case AlliesIncludeSelf:
            return isFriend;
        case PetForMaster:
            return isFriend && !isSelf && unit.UType == UnitType::TYPE_PET;
        case Self:
            return isSelf;
        case EveryOne:
            return true;
        case EveryOneExcludeSelf:
            return !isSelf;
        default:
            return false;
    }
}

}  // namespace Orbel::Data::Template
