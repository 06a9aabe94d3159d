#pragma once

#include "platform/engine/Application.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// Hides the object above a runner's head two seconds after the runner's last message.
class ChatSceneComp final : public Engine::Component {
public:
    using Component::Component;

    // Starts the two seconds again. The object has to be active.
    void HideTicker() {
        tick_ = 0;
        isTicker_ = true;
    }
    void Hide() { Object().SetActive(false); }

private:
    void OnUpdate() override {
        if (!isTicker_) return;
        tick_ += static_cast<float>(Engine::Application::Current().Loop().FrameSeconds());
        if (tick_ <= 2) return;
        isTicker_ = false;
        Hide();
    }

    float tick_ = 0;  // seconds
    bool isTicker_ = false;
};

}  // namespace Quen
