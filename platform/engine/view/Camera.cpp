/*
 * Describes what a camera sees and converts points between the world, its viewport and the screen.
 * View and Projection are computed anew at each call from the object's place, the settings and the
 * size in pixels. The viewport runs from 0 to 1 across the camera's part of the picture, and
 * screen coordinates are pixels of the whole picture. In both, Z is the distance along the viewing
 * direction in metres, so that points can be converted back.
 */
#include "platform/engine/view/Camera.h"

#include "platform/engine/Application.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/scene/Fields.h"

namespace Engine {

void Camera::Render() {
    IPainter* const painter = Application::Current().Painter();
    if (!painter) return;
    Application::Current().Scenes().AnimateNew();
    painter->Draw(*this);
}

Vector2 Camera::PixelSize() const {
    const Vector2 whole =
        Target ? Vector2(static_cast<float>(Target->Width()), static_cast<float>(Target->Height()))
               : Application::Current().ScreenSize();
    // Part holds the corner in X and Y and the size in Z and W, as shares of the whole. Half the
    // width of 1920 pixels gives 960.
    return whole * Vector2(Part.Z, Part.W);
}

Matrix Camera::View() const {
    const Transform& place = Object().Transform();
    return Space::View(place.Position(), place.Rotation());
}

Matrix Camera::Projection() const {
    const Vector2 size = PixelSize();
    // A height of 0 would otherwise lead to a division by zero.
    const float widthPerHeight = size.Y > 0 ? size.X / size.Y : 1;
    return IsOrthographic ? Space::Orthographic(HalfHeight, widthPerHeight, NearDistance, FarDistance)
                          : Space::Perspective(FieldOfView, widthPerHeight, NearDistance, FarDistance);
}

std::array<Varnis::Geometry::Plane, 6> Camera::Planes() const {
    const Matrix m = View() * Projection();
    // Points are row vectors, so the columns give x, y, z and w on the screen. A visible point has
    // each of x, y and z between -w and w, hence w + x >= 0 and w - x >= 0. The planes are left,
    // right, bottom, top, near and far, facing inwards, and normalizing makes their distances
    // metres.
    const Vector4 x{m.M11, m.M21, m.M31, m.M41}, y{m.M12, m.M22, m.M32, m.M42}, z{m.M13, m.M23, m.M33, m.M43},
        w{m.M14, m.M24, m.M34, m.M44};
    const auto plane = [](const Vector4& p) {
        return Varnis::Geometry::Plane::Normalize(Varnis::Geometry::Plane(p));
    };
    return {plane(w + x), plane(w - x), plane(w + y), plane(w - y), plane(w + z), plane(w - z)};
}

Vector3 Camera::WorldToViewport(const Vector3& point) const {
    const Vector3 seen = Vector3::Transform(point, View());
    const Vector4 screen = Vector4::Transform(seen, Projection());
    // A point exactly beside the camera has no place on the screen, so take one far away.
    const float w = screen.W != 0 ? screen.W : 1e-6f;
    // Behind a camera with perspective, w is negative and x and y are mirrored, so callers must
    // check that Z is positive.
    return {screen.X / w / 2 + 0.5f, screen.Y / w / 2 + 0.5f, seen.Z};
}

Vector3 Camera::ViewportToWorld(const Vector3& point) const {
    const Matrix projection = Projection();
    const float depth = IsOrthographic ? 1 : point.Z;
    // Undoes the projection through its two scales. With a field of view of 90 degrees and a
    // square picture, (1, 0.5, 10) is seen at (10, 0, 10).
    const Vector3 seen{(point.X * 2 - 1) * depth / projection.M11, (point.Y * 2 - 1) * depth / projection.M22,
                       point.Z};
    const Transform& place = Object().Transform();
    return place.Position() + Space::Turn(place.Rotation(), seen);
}

Vector3 Camera::WorldToScreen(const Vector3& point) const {
    const Vector2 size = PixelSize();
    const Vector3 part = WorldToViewport(point);
    // Part.X / Part.Z is the corner measured in widths of the part. For the right half of 1920
    // pixels, the middle is at (1 + 0.5) * 960 = 1440. Part.Z and Part.W must not be 0.
    return {(Part.X / Part.Z + part.X) * size.X, (Part.Y / Part.W + part.Y) * size.Y, part.Z};
}

Vector3 Camera::ScreenToWorld(const Vector3& point) const {
    const Vector2 size = PixelSize();
    // The same steps backwards: 1440 / 960 - 1 = 0.5.
    return ViewportToWorld({point.X / size.X - Part.X / Part.Z, point.Y / size.Y - Part.Y / Part.W, point.Z});
}

void Camera::Describe(Fields& fields) {
    static constexpr std::array<std::string_view, 4> clears = {"Sky", "Colour", "Depth", "Nothing"};
    fields("fieldOfView", FieldOfView);
    fields("isOrthographic", IsOrthographic);
    fields("halfHeight", HalfHeight);
    fields("nearDistance", NearDistance);
    fields("farDistance", FarDistance);
    fields("clears", Clears, clears);
    fields("background", Background);
    fields("depth", Depth);
    fields("cullingMask", CullingMask);
    fields("isMain", IsMain);
    fields("part", Part);
    fields("target", Target);
    fields("shadowDistance", ShadowDistance);
    fields("shadowReach", ShadowReach);
}

}  // namespace Engine
