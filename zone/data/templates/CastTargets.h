#pragma once

#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/UnitTemplates.schema.h"

namespace Orbel::Data::Template {

// Whether what a unit does, as a skill or a spell, is for somebody. Who is on the same side is a friend, and
// so is the unit itself.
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
