#include "app/battle/runtime/SkillBase.h"

#include <algorithm>

#include "app/battle/runtime/FightBase.h"
#include "app/battle/runtime/WatchedCourse.h"

namespace Fight {

using namespace Simulation;

namespace {

// Null when nobody is watched.
const Role* WatchedRole() {
    const WatchedCourse* const course = WatchedCourse::Current();
    return course ? course->LocalRole() : nullptr;
}

}  // namespace

bool SkillBase::CanSkill(SkillType type) const {
    return WatchedRole() && GetCd(type) == 0;
}

float SkillBase::GetCd(SkillType type) const {
    const Role* const role = WatchedRole();
    if (!role) return 0;
    if (type != SkillType::None && type != role->playerSkill.type) return -1;
    const Frame& frame = *FightBase::VerifiedFrame();
    const Lockstep::Fixed passed = frame.Global().gameTime - role->skill.lastSkillTime;
    return std::max((role->playerSkill.maxCD - passed).ToFloat(), 0.0f);
}

float SkillBase::ShareOfWait() const {
    const float left = GetCd(SkillType::None);
    return left > 0 ? left / WatchedRole()->playerSkill.maxCD.ToFloat() : 0;
}

}  // namespace Fight
