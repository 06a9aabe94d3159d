#include "app/battle/view/PlayerAnimator.h"

#include <algorithm>

#include "framework/engine/driver/EngineHelper.h"

namespace Fight {

float EaseTo(float value, float target, float seconds) {
    constexpr float speed = 15;
    return value + (target - value) * std::clamp(seconds * speed, 0.0f, 1.0f);
}

bool PlayerAnimator::MUpdate(float seconds) {
    if (!mAnimator_) return false;
    currentState_ = static_cast<AnimatState>(mAnimator_->Current().Hash);
    crossSeconds_ -= seconds;
    if (crossSeconds_ <= 0) currentCrossState_ = AnimatState::None;
    return true;
}

void PlayerAnimator::Ease(AnimatParameter parameter, float value, float seconds) {
    Set(parameter, EaseTo(Get(parameter), value, seconds));
}

float PlayerAnimator::GetCurrentPlayLayerAnimatorTime(int layer) const {
    return Varnis::Engine3D::EngineHelper::GetCurrentPlayLayerAnimatorTime(*mAnimator_, layer);
}

void PlayerAnimator::CrossState(AnimatState state, float duration, int layer, float time) {
    if (!mAnimator_) return;
    mAnimator_->CrossFade(static_cast<std::int32_t>(state), duration, layer, time);
    currentCrossState_ = state;
    crossSeconds_ = duration;
}

}  // namespace Fight
