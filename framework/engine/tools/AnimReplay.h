#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/engine/tools/ResourceSnap.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Plays animations one after another, each to its end and a little longer. After the last one it begins
// again.
class AnimReplay : public ::Engine::Component {
public:
    using Component::Component;
    using AnimationClipInfo = ResourceSnap::AnimationClipInfo;

    // In seconds: how long the next animation is faded in, and how much longer each animation takes.
    float NormalizeTime = 0.1f;

    const std::string& CurrentStateName() const noexcept { return currentStateName_; }
    std::int32_t CurrentDurationMS() const noexcept { return currentDurationMS_; }
    bool IsPlayOver() const noexcept { return currentPlayTime_ > currentEndPlayTime_; }

    // Nothing changes when there is no such animation.
    void StartPlay(std::size_t index);
    void PlayNextClip();
    // Stops until StartPlay or PlayNextClip is called.
    void Pause();

protected:
    virtual void OnPlayState(const AnimationClipInfo& clip) = 0;
    virtual void OnPauseState() = 0;

    std::vector<AnimationClipInfo> clips_;

private:
    void OnUpdate() override;
    void Play(const AnimationClipInfo& clip);

    bool isPaused_ = false;
    std::size_t currentClipIndex_ = 0;
    float currentPlayTime_ = 0;
    float currentEndPlayTime_ = 0;
    std::string currentStateName_;
    std::int32_t currentDurationMS_ = 0;
};

// Plays the animations of an animator.
class AnimatorReplay final : public AnimReplay {
public:
    using AnimReplay::AnimReplay;

    // From now on, the animator only plays single clips; its own states are replaced.
    void SetAnimator(::Engine::Handle<::Engine::Animator> animator);

private:
    void OnPlayState(const AnimationClipInfo& clip) override;
    void OnPauseState() override;

    ::Engine::Handle<::Engine::Animator> animator_;
};

// Replays all animators that are on in its object and below it.
class AnimReplayController final : public ::Engine::Component {
public:
    using Component::Component;

    void Replay();
    void Pause();

private:
    void OnStart() override;
};

}  // namespace Varnis::Engine3D
