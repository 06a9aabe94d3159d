#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/Vector2.h"
#include "platform/window/Event.h"

namespace Engine {

// A finger on the screen. In the frame in which it is lifted it is still listed, as Ended or Cancelled.
struct Finger {
    std::int64_t id = 0;
    Window::FingerPhase phase = Window::FingerPhase::Began;
    Varnis::Geometry::Vector2 position;
    Varnis::Geometry::Vector2 moved;  // since the last frame
};

// All fingers of a frame. A finger that comes and goes within one frame goes in the next, so that code which
// asks once a frame does not miss it.
class Fingers {
public:
    void BeginFrame();
    void Apply(const Window::FingerChange& change);
    void CancelAll();

    // In the order in which the fingers came down.
    const std::vector<Finger>& All() const noexcept { return fingers_; }

private:
    std::vector<Finger> fingers_;
    std::vector<Window::FingerChange> leaving_;  // applied in the next frame
};

}  // namespace Engine
