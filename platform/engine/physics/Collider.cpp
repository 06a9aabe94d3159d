/*
 * Turns the settings of a collider and the transform of its object into a solid: a box given by
 * half sides, with a radius around it. A box has no radius of its own, a ball has nothing but the
 * radius, and a capsule is a line with a radius.
 */
#include "platform/engine/physics/Collider.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "platform/engine/scene/Fields.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

Solid Collider::Solid() const {
    const Matrix& place = Object().Transform().ToWorld();
    const std::array axes = {place.Right(), place.Up(), place.Backward()};
    Engine::Solid solid{.Centre = Vector3::Transform(Centre, place)};
    std::array<float, 3> half{};
    const std::array size = {Size.X, Size.Y, Size.Z};
    for (std::size_t i = 0; i < 3; ++i) {
        const float length = axes[i].Length();
        half[i] = std::abs(size[i]) * length / 2;
        // An axis scaled to 0 has no direction, so the solid keeps its default one.
        if (length > 0) solid.Axes[i] = axes[i] / length;
    }
    if (Shape == Form::Ball) {
        solid.Radius = std::max({half[0], half[1], half[2]});
        half = {};
    } else if (Shape == Form::Capsule) {
        solid.Radius = std::max(half[0], half[2]);
        // Size 1, 2, 1 without scale gives a radius of 0.5 and a half line of 0.5, together 2
        // high.
        half = {0, std::max(half[1] - solid.Radius, 0.0f), 0};
    }
    solid.Half = half;
    return solid;
}

void Collider::OnDisabled() {
    Object().Home().bodies_.Forget(*this);
}

void Collider::Describe(Fields& fields) {
    static constexpr std::array<std::string_view, 3> forms = {"Box", "Ball", "Capsule"};
    fields("shape", Shape, forms);
    fields("centre", Centre);
    fields("size", Size);
    fields("trigger", IsTrigger);
}

}  // namespace Engine
