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

    // Plays a flight, and calls `endEvent` at its end. If there is no such flight, only the log gets an
    // error.
    void PlayPath(int index, std::function<void()> endEvent);
    // Ends the flight now, and calls its `endEvent`.
    void StopPath() { timers_.StopAll(nullptr, true); }
    // Ends the flight now, without a call.
    void StopPathImmediately();
    bool IsPlaying() const { return nowPath_ && nowPath_->IsPlaying(); }

private:
    // A late update, since the pivot of the camera moves in one, too.
    void OnLateUpdate() override;

    Engine::Handle<Engine::CameraFlight> nowPath_;
    Engine::Handle<Engine::GameObject> traveller_;  // the flight moves it, and the camera copies its place
    Kui::Tweens timers_;
    double lastTime_ = 0;
};

}  // namespace Fight
