#pragma once

#include <array>
#include <functional>
#include <string>

#include "framework/core/util/Random.h"
#include "platform/engine/animation/Animator.h"

namespace Quen {

enum class RoleAnimStatus { None, SimpleIdle, MixedIdle, ShowAnim, SimpleAnim };

// Plays the idle animations of a figure. It moves the first active animator below its object.
class CommonRoleAnim final : public Engine::Component {
public:
    using Component::Component;

    // MixedIdle plays another idle animation every DelayTime, and SimpleAnim plays the state `name`. Without
    // an active animator, the present animation stops, and Status does not change.
    void SetAnimStatus(RoleAnimStatus status, const std::string& name = "");
    RoleAnimStatus Status() const noexcept { return status_; }
    void StopAllAnim() { mixing_.Stop(); }

    float DelayTime = 10;  // seconds

private:
    static constexpr std::array<const char*, 4> animationStates = {"f_idle", "f_idle1", "f_idle2", "f_idle3"};

    Engine::StepRoutine PlayRandomAnimation();

    RoleAnimStatus status_ = RoleAnimStatus::None;
    Engine::Handle<Engine::Animator> animator_;
    Engine::StepRoutine mixing_;
    Varnis::Random random_;
    int lastAnimationIndex_ = -1;
};

// Calls back when the animation of a figure has come to its end, and again in each frame from then on, until
// another callback or none is set.
class RoleModelComponent final : public Engine::Component {
public:
    using Component::Component;

    void SetPlayOverCallback(std::function<void()> action) { playOverCallback_ = std::move(action); }

private:
    void OnStart() override { animator_ = Object().FindComponent<Engine::Animator>(); }
    void OnUpdate() override;

    Engine::Handle<Engine::Animator> animator_;
    std::function<void()> playOverCallback_;
};

}  // namespace Quen
