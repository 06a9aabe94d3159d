#pragma once

#include <memory>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"
#include "platform/engine/scene/Transform.h"

namespace Fight {

// How the player drags the camera on the screen.
struct CameraRotate {
    bool IsDrag = false;
    Engine::Vector2 DragDelta;

    void Clear() { DragDelta = {}; }
};

// Follows the watched runner from behind and above, and turns as the player drags.
class CameraController final : public Engine::Component {
public:
    using Component::Component;

    // Null for no controls on the screen.
    void SetCameraRotateUI(std::shared_ptr<CameraRotate> rotate) { cameraRotate_ = std::move(rotate); }

private:
    std::shared_ptr<CameraRotate> cameraRotate_;
};

}  // namespace Fight
