/*
 * Maps points between a node and its parent and puts the same mapping on a Graphics; SetRotation
 * keeps the sine and cosine beside the angle, so that the point mappings need no trigonometry.
 */
#include "framework/gui/scenegraph/Transform.h"

#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::GUI::SceneGraph {

void Transform::SetRotation(float value) noexcept {
    rotation_ = value;
    sin_ = static_cast<float>(Trigonometry::Sin(value));
    cos_ = static_cast<float>(Trigonometry::Cos(value));
}

Geometry::Vector3 Transform::LocalToParent(const Vector3& local) const noexcept {
    const Vector2 turned(local.X * cos_ - local.Y * sin_, local.X * sin_ + local.Y * cos_);
    return Vector3(turned.X * scale_.X, turned.Y * scale_.Y, local.Z) + translation_;
}

Geometry::Vector3 Transform::ParentToLocal(const Vector3& parent) const noexcept {
    const Vector3 moved = parent - translation_;
    const float x = moved.X / scale_.X, y = moved.Y / scale_.Y;
    // Turns back by the negative angle: after a quarter turn, (0, 1) becomes (1, 0) again.
    return {x * cos_ + y * sin_, y * cos_ - x * sin_, moved.Z};
}

void Transform::Apply(Display::Graphics& gfx) const {
    // The calls come in the reverse order of the steps in LocalToParent.
    gfx.Translate(translation_.X, translation_.Y);
    if (scale_ != Vector2::One) gfx.Scale(scale_);
    if (rotation_ != 0) gfx.Rotate(rotation_);
}

}  // namespace Varnis::GUI::SceneGraph
