#include "app/battle/runtime/InputBase.h"

#include "app/battle/runtime/FightBase.h"

namespace Fight {

InputBase::InputBase() {
    FightBase::Inst()->GameStartAction.Add<&InputBase::ResetLock>(this);
    FightBase::Inst()->UpdateAction.Add<&InputBase::Update>(this);
}

void InputBase::PollInput(Lockstep::InputPoll&) {}

void InputBase::ResetLock() {
    lockCameraX = lockCameraY = lockJoystickt = LockJump = LockSkill = lockUI = 0;
}

void InputBase::Update() {}

}  // namespace Fight
