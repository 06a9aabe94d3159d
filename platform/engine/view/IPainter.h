#pragma once

namespace Engine {

class Camera;

// Draws what cameras see. There is one at most, which gives itself to the application
// (Application::SetPainter).
class IPainter {
public:
    virtual ~IPainter() = default;

    // Now, whether the camera is on or not.
    virtual void Draw(const Camera& camera) = 0;
};

}  // namespace Engine
