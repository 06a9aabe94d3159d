#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/engine/tools/ResourceSnap.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Plays animations one after another, each to its end and a little longer, and begins again.
class AnimReplay : public ::Engine::Component {
public:
    using Component::Component;
    using AnimationClipInfo = ResourceSnap::AnimationClipInfo;

    // How long the next one is faded in, and how much longer each takes.
    float NormalizeTime = 0.1f;

    const std::string& CurrentStateName() const noexcept { return currentStateName_; }
    std::int32_t CurrentDurationMS() const noexcept { return currentDurationMS_; }
    bool IsPlayOver() const noexcept { return currentPlayTime_ > currentEndPlayTime_; }

    // Nothing changes when there is no such animation.
    void StartPlay(std::size_t index);
    void PlayNextClip();
    // Until one of the others is called.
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

// Those of an animator.
class AnimatorReplay final : public AnimReplay {
public:
    using AnimReplay::AnimReplay;

    // From now on the animator plays single clips, and does nothing else any more.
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
