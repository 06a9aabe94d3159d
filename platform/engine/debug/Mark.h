#pragma once

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Camera;

// A component that tools show as a wire box. Games do not draw it.
class Mark : public Component {
public:
    using Component::Component;

    // In the coordinates of the world.
    virtual Varnis::Geometry::BoundingBox Box() const = 0;
    virtual Vector4 Tint() const = 0;
};

// Draws all marks that are on, as the camera sees them, over the picture in the camera's target. For a camera
// that draws on the screen, call it in Phase::EndOfFrame. Does nothing without a graphics device.
void DrawMarks(const Camera& camera);

}  // namespace Engine
