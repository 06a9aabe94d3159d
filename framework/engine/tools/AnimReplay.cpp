#include "framework/engine/tools/AnimReplay.h"

#include <algorithm>

#include "platform/engine/scene/Scenes.h"

namespace Varnis::Engine3D {

using ::Engine::Animator;
using ::Engine::AnimatorController;
using ::Engine::Handle;

void AnimReplay::StartPlay(std::size_t index) {
    isPaused_ = false;
    if (index < clips_.size()) Play(clips_[index]);
}

void AnimReplay::PlayNextClip() {
    isPaused_ = false;
    if (clips_.empty()) return;
    currentClipIndex_ = (currentClipIndex_ + 1) % clips_.size();
    Play(clips_[currentClipIndex_]);
}

void AnimReplay::Play(const AnimationClipInfo& clip) {
    currentStateName_ = clip.name;
    currentPlayTime_ = 0;
    currentEndPlayTime_ = clip.duration + NormalizeTime;
    currentDurationMS_ = clip.DurationMS();
    OnPlayState(clip);
}

void AnimReplay::Pause() {
    isPaused_ = true;
    OnPauseState();
}

void AnimReplay::OnUpdate() {
    if (isPaused_) return;
    if (IsPlayOver()) PlayNextClip();
    currentPlayTime_ += static_cast<float>(Object().Home().Loop().FrameSeconds());
}

// A state of a figure may mix several clips, so each clip gets a state of its own here.
void AnimatorReplay::SetAnimator(Handle<Animator> animator) {
    animator_ = std::move(animator);
    clips_.clear();
    if (!animator_ || !animator_->Controller()) return;
    const auto controller = std::make_shared<AnimatorController>();
    AnimatorController::Layer& layer = controller->Layers.emplace_back();
    layer.Name = "Clips";
    for (const auto& clip : animator_->Controller()->Clips()) {
        if (clip->Name().empty() || std::ranges::count(clips_, clip->Name(), &AnimationClipInfo::name) > 0)
            continue;
        clips_.push_back({clip->Name(), clip->Length});
        layer.States.push_back({.Name = clip->Name(), .Motion = {.Clip = clip}});
    }
    if (!clips_.empty()) animator_->SetController(controller);
}

void AnimatorReplay::OnPlayState(const AnimationClipInfo& clip) {
    if (!animator_) return;
    animator_->Speed = 1;
    if (NormalizeTime > 0)
        animator_->CrossFadeByLength(::Engine::NameHash(clip.name), NormalizeTime);
    else
        animator_->Play(clip.name);
}

void AnimatorReplay::OnPauseState() {
    if (animator_) animator_->Speed = 0;
}

void AnimReplayController::OnStart() {
    for (const Handle<Animator>& animator : Object().FindComponents<Animator>()) {
        if (!animator->Controller()) continue;
        const auto replay = Object().AddComponent<AnimatorReplay>();
        replay->SetAnimator(animator);
        replay->StartPlay(0);
    }
}

void AnimReplayController::Replay() {
    for (const Handle<AnimReplay>& replay : Object().FindComponents<AnimReplay>()) replay->StartPlay(0);
}

void AnimReplayController::Pause() {
    for (const Handle<AnimReplay>& replay : Object().FindComponents<AnimReplay>()) replay->Pause();
}

}  // namespace Varnis::Engine3D
