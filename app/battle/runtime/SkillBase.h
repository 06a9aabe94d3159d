#pragma once

#include "simulation/model/Enumerations.schema.h"

namespace Fight {

// The skill of the player whom the camera follows.
class SkillBase {
public:
    // `None` stands for any skill that the player has.
    bool CanSkill(Simulation::SkillType type) const;
    // Seconds until the skill can be used again; -1 for a skill that the player does not have.
    float GetCd(Simulation::SkillType type) const;
    // How much of its whole wait the skill still has before it: 1 after its use, 0 when it can be used.
    float ShareOfWait() const;
};

}  // namespace Fight
