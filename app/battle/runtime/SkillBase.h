#pragma once

#include "simulation/model/Enumerations.schema.h"

namespace Fight {

// The skill of the player whom the camera follows.
class SkillBase {
public:
    // `None` stands for whichever he has.
    bool CanSkill(Simulation::SkillType type) const;
    // Seconds until it can be used again; -1 for another one than he has.
    float GetCd(Simulation::SkillType type) const;
};

}  // namespace Fight
