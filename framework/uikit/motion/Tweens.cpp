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

bool Tween::Step(double seconds) {
    if (isOver_) return false;
    if (const auto node = node_.lock(); hasNode_ && (!node || node->IsDisposed())) {
        Stop();
        return false;
    }
    passed_ += seconds;
    if (passed_ < 0) return true;
    if (passed_ >= seconds_) {
        Finish();
        return false;
    }
    if (onStep_) onStep_(from_ + (to_ - from_) * Shape(ease_, static_cast<float>(passed_ / seconds_)));
    return !isOver_;
}

// Whoever holds it holds nothing else any more.
void Tween::Finish() {
    isOver_ = true;
    const auto onStep = std::exchange(onStep_, nullptr);
    const auto onEnd = std::exchange(onEnd_, nullptr);
    if (onStep) onStep(to_);
    if (onEnd) onEnd();
}

void Tween::Stop(bool completes) {
    if (isOver_) return;
    if (completes) return Finish();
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
    // Those that begin meanwhile take their first step in the next frame.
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
    std::erase_if(running_, [](const Ref<Tween>& tween) {
        // Its callbacks go, also when somebody still holds it.
        if (!tween->IsRunning()) tween->onStep_ = nullptr, tween->onEnd_ = nullptr;
        return !tween->IsRunning();
    });
}

}  // namespace Kui
