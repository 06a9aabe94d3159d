#pragma once

#include <functional>
#include <vector>

#include "framework/uikit/motion/Tweens.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/view/CameraFlight.h"

namespace Fight {

// Lets the camera fly over the course before a race. Each child of its object is a flight, which has a
// CameraFlight.
class CameraPath final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<Engine::GameObject> targetCamera;
    std::vector<float> playTime;  // of each flight, in seconds

    // Calls `endEvent` once it is over. Nothing happens but an error in the log when there is no such flight.
    void PlayPath(int index, std::function<void()> endEvent);
    // Ends it now, with its call.
    void StopPath() { timers_.StopAll(nullptr, true); }
    // Without it.
    void StopPathImmediately();
    bool IsPlaying() const { return nowPath_ && nowPath_->IsPlaying(); }

private:
    // Late, since what the camera stands on moves then.
    void OnLateUpdate() override;

    Engine::Handle<Engine::CameraFlight> nowPath_;
    Engine::Handle<Engine::GameObject> traveller_;  // whom the flight moves, and the camera follows
    Kui::Tweens timers_;
    double lastTime_ = 0;
};

}  // namespace Fight
