#include "framework/uikit/motion/Tweens.h"

#include <algorithm>

#include "framework/uikit/nodes/Node.h"

namespace Kui {

Tween& Tween::SetEase(Ease ease) {
    ease_ = ease;
    return *this;
}

Tween& Tween::SetDelay(double seconds) {
    passed_ = -seconds;
    return *this;
}

Tween& Tween::SetRealTime() {
    isRealTime_ = true;
    return *this;
}

Tween& Tween::SetTarget(const Ref<Node>& node) {
    node_ = node.Shared();
    hasNode_ = true;
    return SetTarget(node.Get());
}

Tween& Tween::SetTarget(const void* object) {
    target_ = object;
    return *this;
}

Tween& Tween::OnEnd(std::function<void()> call) {
    onEnd_ = std::move(call);
    return *this;
}

bool Tween::IsRunning() const noexcept {
    if (isOver_ || !hasNode_) return !isOver_;
    const auto node = node_.lock();
    return node && !node->IsDisposed();
}

void Tween::Step(double seconds) {
    if (!IsRunning()) return Stop();
    passed_ += seconds;
    if (passed_ < 0) return;
    // Also true if the length is not a number.
    if (!(passed_ < seconds_)) return Finish();
    if (onStep_) onStep_(from_ + (to_ - from_) * Shape(ease_, static_cast<float>(passed_ / seconds_)));
}

// One of the callbacks may be calling this, so they are only released at the end of Tweens::Step.
void Tween::Finish() {
    isOver_ = true;
    if (onStep_) onStep_(to_);
    if (onEnd_) onEnd_();
}

void Tween::Stop(bool completes) {
    if (completes && IsRunning()) return Finish();
    isOver_ = true;
}

Tween& Tweens::Start(const Vector3& from, const Vector3& to, double seconds) {
    running_.push_back(MakeRef<Tween>(from, to, seconds));
    return *running_.back();
}

Tween& Tweens::Call(double seconds, std::function<void()> call) {
    return Start(0.0f, 0.0f, 0).SetDelay(seconds).OnEnd(std::move(call));
}

Ref<Tween> Tweens::Hold(const Tween& tween) const {
    const auto found = std::ranges::find(running_, &tween, &Ref<Tween>::Get);
    return found != running_.end() ? *found : nullptr;
}

void Tweens::StopAll(const void* target, bool completes) {
    for (const Ref<Tween>& tween : std::vector(running_))
        if (tween->target_ == target) tween->Stop(completes);
}

void Tweens::Step(double seconds, double realSeconds) {
    // Tweens that are started meanwhile take their first step in the next frame.
    const std::size_t count = running_.size();
    for (std::size_t i = 0; i < count; ++i) {
        const Ref<Tween> tween = running_[i];
        try {
            tween->Step(tween->isRealTime_ ? realSeconds : seconds);
        } catch (...) {
            tween->Stop();
            Log().Error("A motion failed", std::current_exception());
        }
    }
    std::vector<Ref<Tween>> ended;
    std::erase_if(running_, [&](const Ref<Tween>& tween) {
        if (!tween->IsRunning()) ended.push_back(tween);
        return !tween->IsRunning();
    });
    // Releases the callbacks even if a tween is still held. What they held may stop other tweens when it is
    // destroyed.
    for (const Ref<Tween>& tween : ended) tween->onStep_ = nullptr, tween->onEnd_ = nullptr;
}

}  // namespace Kui
