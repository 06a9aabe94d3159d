#pragma once

#include <array>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

// A flat rectangle at its object, in the object's own X and Y. It tells how much room something has on a flat
// screen.
class Area final : public Component {
public:
    using Component::Component;

    Vector2 Size{100, 100};
    // The point of the rectangle where the object is: 0 is the left or lower edge, 1 the right or upper one.
    Vector2 Pivot{0.5f, 0.5f};

    // In the coordinates of the world: lower left, upper left, upper right, lower right.
    std::array<Vector3, 4> Corners() const;

    void Describe(Fields& fields) override;
};

}  // namespace Engine
