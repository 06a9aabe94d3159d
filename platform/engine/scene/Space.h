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

// The space of all scenes, the same as that of a battle: X leads to the right, Y up and Z forward, so it is
// left-handed, and Vector3::Forward, Matrix::CreateLookAt and the projections of the geometry library do not
// belong here. Angles are in degrees and turn about Z, then X, then Y.
//
// Matrices act on row vectors: a point p becomes p x M, and in A x B the transform A acts first.
namespace Space {

inline constexpr Vector3 Right{1, 0, 0};
inline constexpr Vector3 Up{0, 1, 0};
inline constexpr Vector3 Forward{0, 0, 1};

Quaternion Euler(const Vector3& degrees);
// The same rotation in angles from 0 up to 360. Looking straight up or down, all turning is yaw.
Vector3 Angles(const Quaternion& rotation);
// From 0 up to 360.
float Wrap(float degrees);
// From `forward` as near to `up` as possible. No direction gives no rotation.
Quaternion LookRotation(const Vector3& forward, const Vector3& up = Up);
Vector3 Turn(const Quaternion& rotation, const Vector3& vector);

// What scales, then turns, then moves.
Matrix Place(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
// The inverse of a matrix whose last column is 0 0 0 1. One without an inverse gives zeros, so that nothing
// that was scaled away comes back.
Matrix Invert(const Matrix& place);

// From the world to somebody who looks along Forward.
Matrix View(const Vector3& position, const Quaternion& rotation);
// From there to the screen: x and y from -1 to 1, and a depth from -1 (near) to 1 (far).
Matrix Perspective(float verticalDegrees, float widthPerHeight, float nearDistance, float farDistance);
Matrix Orthographic(float halfHeight, float widthPerHeight, float nearDistance, float farDistance);

}  // namespace Space
}  // namespace Engine
