#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "base/geometry/Vector3.h"
#include "framework/uikit/Basics.h"
#include "framework/uikit/motion/Ease.h"

namespace Kui {

class Node;
using Varnis::Geometry::Vector3;

// A value that changes over time, started by Tweens. OnStep gets it in each frame, and exactly the end at
// last; then OnEnd is called. A tween without length ends with the next step.
class Tween {
public:
    Tween(const Vector3& from, const Vector3& to, double seconds) : from_(from), to_(to), seconds_(seconds) {}

    Tween& SetEase(Ease ease);
    Tween& SetDelay(double seconds);
    // Uses real time, so the tween goes on while the game stands still.
    Tween& SetRealTime();
    // The tween ends with the node, without calling OnEnd, and with Tweens::StopAll for this target. If the
    // target is no node, its owner has to stop the tween.
    Tween& SetTarget(const Ref<Node>& node);
    Tween& SetTarget(const void* object);
    // `call` takes a float, Vector2 or Vector3, or nothing.
    template <class F>
    Tween& OnStep(F call);
    Tween& OnEnd(std::function<void()> call);

    bool IsRunning() const noexcept;
    // With `completes`, the tween takes its last step first and calls OnEnd.
    void Stop(bool completes = false);

private:
    friend class Tweens;

    void Step(double seconds);
    void Finish();

    const Vector3 from_;
    const Vector3 to_;
    const double seconds_;
    double passed_ = 0;  // in seconds; negative during the delay
    Ease ease_ = Ease::Soft;
    bool isRealTime_ = false;
    bool isOver_ = false;
    bool hasNode_ = false;
    std::weak_ptr<Node> node_;
    const void* target_ = nullptr;
    std::function<void(const Vector3&)> onStep_;
    std::function<void()> onEnd_;
};

// Starts motions and delayed calls, and takes their steps once a frame:
//
//     tweens.Start(0.0f, 1.0f, 0.25).SetTarget(card).OnStep([card](float alpha) { card->SetAlpha(alpha); });
//     tweens.Call(1.6, [] { std::cout << "later"; });
class Tweens {
public:
    Tween& Start(float from, float to, double seconds) {
        return Start(Vector3(from, 0, 0), Vector3(to, 0, 0), seconds);
    }
    Tween& Start(const Vector2& from, const Vector2& to, double seconds) {
        return Start(Vector3(from.X, from.Y, 0), Vector3(to.X, to.Y, 0), seconds);
    }
    // The reference is valid until the tween is over. Hold keeps the tween longer.
    Tween& Start(const Vector3& from, const Vector3& to, double seconds);
    Tween& Call(double seconds, std::function<void()> call);
    Ref<Tween> Hold(const Tween& tween) const;

    // Stops all tweens of one target.
    void StopAll(const Node& target) { StopAll(static_cast<const void*>(&target)); }
    void StopAll(const void* target, bool completes = false);

    void Step(double seconds, double realSeconds);

private:
    std::vector<Ref<Tween>> running_;
};

template <class F>
Tween& Tween::OnStep(F call) {
    onStep_ = [call = std::move(call)](const Vector3& value) mutable {
        if constexpr (std::is_invocable_v<F&, float>)
            call(value.X);
        else if constexpr (std::is_invocable_v<F&, const Vector3&>)
            call(value);  // a Vector2 takes X and Y of it
        else
            call();
    };
    return *this;
}

}  // namespace Kui
