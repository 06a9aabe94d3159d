#pragma once

#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "framework/gui/display/Graphics.h"

namespace Varnis::GUI::SceneGraph {

// The place of a node in its parent: points are turned about the origin (in radians), then scaled, then
// moved. Z is kept, but has no effect on drawing.
class Transform {
public:
    using Vector2 = Geometry::Vector2;
    using Vector3 = Geometry::Vector3;

    const Vector3& Translation() const noexcept { return translation_; }
    void SetTranslation(const Vector3& value) noexcept { translation_ = value; }
    float Rotation() const noexcept { return rotation_; }
    void SetRotation(float value) noexcept;
    const Vector2& Scale() const noexcept { return scale_; }
    void SetScale(const Vector2& value) noexcept { scale_ = value; }

    Vector3 LocalToParent(const Vector3& local) const noexcept;
    // The result is not finite if a scale is 0.
    Vector3 ParentToLocal(const Vector3& parent) const noexcept;
    // Changes the transform of `gfx`, so that drawings land where LocalToParent leads.
    void Apply(Display::Graphics& gfx) const;

private:
    Vector3 translation_;
    Vector2 scale_{1, 1};
    float rotation_ = 0;
    float sin_ = 0;
    float cos_ = 1;
};

}  // namespace Varnis::GUI::SceneGraph
