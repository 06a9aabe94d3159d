#pragma once

#include <cstdint>
#include <vector>

#include "base/geometry/Vector2.h"
#include "platform/window/Event.h"

namespace Engine {

// A finger on the glass. In the frame in which it leaves it is still there, as Ended or Cancelled.
struct Finger {
    std::int64_t id = 0;
    Window::FingerPhase phase = Window::FingerPhase::Began;
    Varnis::Geometry::Vector2 position;
    Varnis::Geometry::Vector2 moved;  // since the frame before
};

// All fingers of a frame. One that comes and goes within a frame leaves in the next, so nobody who asks once
// a frame misses it.
class Fingers {
public:
    void BeginFrame();
    void Apply(const Window::FingerChange& change);
    void CancelAll();

    // In the order in which they came.
    const std::vector<Finger>& All() const noexcept { return fingers_; }

private:
    std::vector<Finger> fingers_;
    std::vector<Window::FingerChange> leaving_;  // in the next frame
};

}  // namespace Engine
