#pragma once

#include "platform/engine/Application.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// Above a runner who has called something: switches its object off two seconds after the last call.
class ChatSceneComp final : public Engine::Component {
public:
    using Component::Component;

    // Begins to count. The object has to be on.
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

    float tick_ = 0;  // in seconds
    bool isTicker_ = false;
};

}  // namespace Quen
