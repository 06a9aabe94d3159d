#pragma once

#include "platform/engine/scene/Space.h"

namespace Fight {

// A part of the screen that turns the camera while a finger is dragged over it.
class CameraAxes {
public:
    void OnBeginDrag() { drag_ = true; }
    // `delta` is in pixels since the last call.
    void OnDrag(const Engine::Vector2& delta) { dragDelta_ = delta * 0.1f; }
    void OnEndDrag() { *this = {}; }
    // Call it once a frame. AxesValue is then a tenth of the last drag, and 0 while the finger rests.
    void Update() {
        if (!drag_) return;
        axesValue_ = dragDelta_;
        dragDelta_ = {};
    }

    bool IsDragging() const noexcept { return drag_; }
    const Engine::Vector2& AxesValue() const noexcept { return axesValue_; }

private:
    bool drag_ = false;
    Engine::Vector2 dragDelta_;
    Engine::Vector2 axesValue_;
};

}  // namespace Fight
