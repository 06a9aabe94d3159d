#include "app/battle/runtime/SkillBase.h"

namespace Fight {

bool SkillBase::CanSkill(Simulation::SkillType type) const {
    return GetCd(type) == 0;
}

float SkillBase::GetCd(Simulation::SkillType) const {
    return 0;
}

}  // namespace Fight
