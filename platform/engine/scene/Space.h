#pragma once

#include "base/geometry/Matrix.h"
#include "base/geometry/Quaternion.h"
#include "base/geometry/Vector2.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/Vector4.h"

namespace Engine {

using Varnis::Geometry::Matrix;
using Varnis::Geometry::Quaternion;
using Varnis::Geometry::Vector2;
using Varnis::Geometry::Vector3;
using Varnis::Geometry::Vector4;

// The coordinates of all scenes, the same as in battles: X leads to the right, Y up and Z forward. They are
// left-handed, so do not use Vector3::Forward, Matrix::CreateLookAt and the projections of the geometry
// library. Lengths are in metres. Angles are in degrees, and turn around Z, then X, then Y.
//
// Matrices act on row vectors: a point p becomes p × M, and in A × B the transform A acts first.
namespace Space {

inline constexpr Vector3 Right{1, 0, 0};
inline constexpr Vector3 Up{0, 1, 0};
inline constexpr Vector3 Forward{0, 0, 1};

Quaternion Euler(const Vector3& degrees);
// The angles of a rotation, from 0 up to 360. For a view straight up or down, Z is 0 and all turning is in Y.
Vector3 Angles(const Quaternion& rotation);
// The same angle, from 0 up to 360.
float Wrap(float degrees);
// The rotation that turns Forward to `forward`, and Up as near to `up` as possible. The identity if `forward`
// is zero.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = Up);
Vector3 Turn(const Quaternion& rotation, const Vector3& vector);

// The matrix that scales, then turns, then moves.
Matrix Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
// The inverse of a matrix whose last column is 0 0 0 1. If there is no inverse, since something was scaled to
// 0, all axes are 0.
Matrix Invert(const Matrix& place);

// From the world to the space of a viewer who looks along Forward.
Matrix View(const Vector3& position, const Quaternion& rotation);
// From the viewer's space to the screen: x and y from -1 to 1, and a depth from -1 (near) to 1 (far).
Matrix Perspective(float verticalDegrees, float widthPerHeight, float nearDistance, float farDistance);
Matrix Orthographic(float halfHeight, float widthPerHeight, float nearDistance, float farDistance);

}  // namespace Space
}  // namespace Engine
