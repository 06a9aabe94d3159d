#pragma once

#include <array>
#include <functional>
#include <string>

#include "framework/core/util/Random.h"
#include "platform/engine/animation/Animator.h"

namespace Quen {

enum class RoleAnimStatus { None, SimpleIdle, MixedIdle, ShowAnim, SimpleAnim };

// What a figure does while nobody plays with it. It moves the first animator of its object that is on.
class CommonRoleAnim final : public Engine::Component {
public:
    using Component::Component;

    // MixedIdle plays another idle every DelayTime, and SimpleAnim the state with that name. A figure without
    // an animator, or one that is switched off, ends what it did and keeps its status.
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

// Tells when a figure has come to the end of what it plays: in each frame from then on, until somebody sets
// another action, or none.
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
