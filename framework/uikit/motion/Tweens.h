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

// A value on its way, started by Tweens. Each step tells the value, the last one exactly the end; then it is
// over. A length of 0 ends with the next step.
class Tween {
public:
    Tween(const Vector3& from, const Vector3& to, double seconds) : from_(from), to_(to), seconds_(seconds) {}

    Tween& SetEase(Ease ease);
    Tween& SetDelay(double seconds);
    // It goes on while the game stands still.
    Tween& SetRealTime();
    // It ends with the node, without its completion, and with Tweens::StopAll for this target. An object that
    // is no node has to stop it itself.
    Tween& SetTarget(const Ref<Node>& node);
    Tween& SetTarget(const void* object);
    // Takes a float, Vector2 or Vector3, or nothing.
    template <class F>
    Tween& OnStep(F call);
    Tween& OnEnd(std::function<void()> call);

    bool IsRunning() const noexcept;
    // With its completion, it first takes its last step.
    void Stop(bool completes = false);

private:
    friend class Tweens;

    void Step(double seconds);
    void Finish();

    const Vector3 from_;
    const Vector3 to_;
    const double seconds_;
    double passed_ = 0;  // less than 0 while it waits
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
    // Good until it is over. Hold keeps it longer.
    Tween& Start(const Vector3& from, const Vector3& to, double seconds);
    Tween& Call(double seconds, std::function<void()> call);
    Ref<Tween> Hold(const Tween& tween) const;

    // All of one target.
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
        else if constexpr (std::is_invocable_v<F&, const Vector2&>)
            call(Vector2(value.X, value.Y));
        else if constexpr (std::is_invocable_v<F&, const Vector3&>)
            call(value);
        else
            call();
    };
    return *this;
}

}  // namespace Kui
