/*
 * Converts between angles, quaternions and matrices, and builds the matrices through which a
 * camera sees. The first three rows of a matrix are the images of the X, Y and Z axes:
 * LookRotation fills them, Place scales them and Invert reads them. View inverts a Place, and its
 * result is multiplied by Perspective or Orthographic. The functions keep no state.
 */
#include "platform/engine/scene/Space.h"

#include <cmath>

#include "base/geometry/MathHelper.h"
#include "base/geometry/numbers/Trigonometry.h"

namespace Engine::Space {

namespace {

constexpr double DegreesPerRadian = 57.29577951308232;

float AngleOf(float y, float x) {
    return Wrap(static_cast<float>(Varnis::Trigonometry::Atan2(y, x) * DegreesPerRadian));
}

}  // namespace

// The library takes yaw, pitch and roll, so Y comes before X here.
Quaternion Euler(const Vector3& degrees) {
    namespace MathHelper = Varnis::Geometry::MathHelper;
    return Quaternion::CreateFromYawPitchRoll(
        MathHelper::ToRadians(degrees.Y), MathHelper::ToRadians(degrees.X), MathHelper::ToRadians(degrees.Z));
}

// Reads the angles off the turned axes. Pitch comes from the height of the forward axis and lies
// within 90 degrees of level, so a view 30 degrees upwards gives 330.
Vector3 Angles(const Quaternion& rotation) {
    const auto [x, y, z, w] = Quaternion::Normalize(rotation);
    const Vector3 forward{2 * (x * z + w * y), 2 * (y * z - w * x), 1 - 2 * (x * x + y * y)};
    const float flat = std::hypot(forward.X, forward.Z);
    const float pitch = AngleOf(-forward.Y, flat);
    // Straight up or down, forward.X and forward.Z are almost 0 and give no direction, so Y is
    // taken from the turned right axis instead.
    if (flat < 1e-4f) return {pitch, AngleOf(2 * (w * y - x * z), 1 - 2 * (y * y + z * z)), 0};
    return {pitch, AngleOf(forward.X, forward.Z), AngleOf(2 * (x * y + w * z), 1 - 2 * (x * x + z * z))};
}

float Wrap(float degrees) {
    const float rest = std::fmod(degrees, 360.0f);
    // A tiny negative rest would round up to 360 itself.
    const float wrapped = rest < 0 ? rest + 360 : rest;
    // Adding 0.0f turns the -0 that fmod gives for -360 into 0. NaN fails the comparison and
    // becomes 0 too.
    return wrapped < 360 ? wrapped + 0.0f : 0.0f;
}

Quaternion LookRotation(const Vector3& forward, const Vector3& up) {
    const float length = forward.Length();
    // Written this way so that NaN also gives the identity.
    if (!(length > 0)) return Quaternion::Identity;
    const Vector3 ahead = forward / length;
    Vector3 right = Vector3::Cross(up, ahead);
    // When `forward` lies along `up`, any direction will do for the right side.
    if (right.LengthSquared() < 1e-12f)
        right = Vector3::Cross(std::abs(ahead.Y) > 0.5f ? Vector3{0, 0, -ahead.Y} : Up, ahead);
    right = Vector3::Normalize(right);
    const Vector3 head = Vector3::Cross(ahead, right);
    return Quaternion::CreateFromRotationMatrix({{right, 0}, {head, 0}, {ahead, 0}, Vector4::UnitW});
}

// Needs a rotation of length 1, as it does not normalize. A quarter turn around Y takes Forward to
// Right.
Vector3 Turn(const Quaternion& rotation, const Vector3& vector) {
    const Vector3 axis = rotation.Xyz();
    const Vector3 side = Vector3::Cross(axis, vector) * 2;
    return vector + side * rotation.W + Vector3::Cross(axis, side);
}

Matrix Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    Matrix place = Matrix::CreateFromQuaternion(rotation);
    // Scaling whole rows makes the scale act before the rotation, along the object's own axes.
    place.M11 *= scale.X, place.M12 *= scale.X, place.M13 *= scale.X;
    place.M21 *= scale.Y, place.M22 *= scale.Y, place.M23 *= scale.Y;
    place.M31 *= scale.Z, place.M32 *= scale.Z, place.M33 *= scale.Z;
    place.SetTranslation(position);
    return place;
}

Matrix Invert(const Matrix& place) {
    const Vector3 x{place.M11, place.M12, place.M13};
    const Vector3 y{place.M21, place.M22, place.M23};
    const Vector3 z{place.M31, place.M32, place.M33};
    const Vector3 yz = Vector3::Cross(y, z), zx = Vector3::Cross(z, x), xy = Vector3::Cross(x, y);
    const float volume = Vector3::Dot(x, yz);
    const float scale = volume != 0 ? 1 / volume : 0;
    Matrix inverse{{yz.X * scale, zx.X * scale, xy.X * scale, 0},
                   {yz.Y * scale, zx.Y * scale, xy.Y * scale, 0},
                   {yz.Z * scale, zx.Z * scale, xy.Z * scale, 0},
                   Vector4::UnitW};
    inverse.SetTranslation(-Vector3::TransformNormal(place.Translation(), inverse));
    return inverse;
}

Matrix View(const Vector3& position, const Quaternion& rotation) {
    return Invert(Place(position, rotation, Vector3(1)));
}

Matrix Perspective(float verticalDegrees, float widthPerHeight, float nearDistance, float farDistance) {
    const float zoom = static_cast<float>(
        1 / Varnis::Trigonometry::Tan(static_cast<double>(verticalDegrees) / 2 / DegreesPerRadian));
    const float range = farDistance - nearDistance;
    // The 1 in the third row copies the distance to W, by which x, y and depth are later divided.
    // With near 1 and far 3 the depth is (2z - 3) / z: -1 at 1 and 1 at 3. Near and far must
    // differ.
    return {{zoom / widthPerHeight, 0, 0, 0},
            {0, zoom, 0, 0},
            {0, 0, (farDistance + nearDistance) / range, 1},
            {0, 0, -2 * farDistance * nearDistance / range, 0}};
}

Matrix Orthographic(float halfHeight, float widthPerHeight, float nearDistance, float farDistance) {
    const float range = farDistance - nearDistance;
    // W stays 1, so size does not depend on distance. With near 1 and far 3 the depth is z - 2.
    return {{1 / (halfHeight * widthPerHeight), 0, 0, 0},
            {0, 1 / halfHeight, 0, 0},
            {0, 0, 2 / range, 0},
            {0, 0, -(farDistance + nearDistance) / range, 1}};
}

}  // namespace Engine::Space
