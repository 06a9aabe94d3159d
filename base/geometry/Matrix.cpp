/*
 * Builds, inverts, takes apart and prints 4x4 float matrices that multiply row vectors from the
 * right: the first three rows are the images of the axes, the fourth is the position. Views look
 * along -Z, and projections map depth to 0..1. World and billboard matrices gather their axes and
 * join them through FromRows, while Decompose splits such a matrix up again. The perspective
 * makers check their plane distances and share DepthScale, whereas the orthographic ones take any
 * two different depths. Determinant and Invert both rest on the 2x2 determinants in Pairs.
 */
#include "base/geometry/Matrix.h"

#include <bit>
#include <cmath>
#include <limits>
#include <stdexcept>

#include "base/geometry/Plane.h"
#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/FloatText.h"
#include "base/geometry/numbers/Trigonometry.h"

namespace Varnis::Geometry {

namespace {

float Sin(float angle) {
    return static_cast<float>(Trigonometry::Sin(angle));
}
float Cos(float angle) {
    return static_cast<float>(Trigonometry::Cos(angle));
}

// The last column 0, 0, 0, 1 lets the position move points (w = 1) but not directions (w = 0). The
// axes are taken as given, so callers must make them unit length and perpendicular themselves.
Matrix FromRows(const Vector3& right, const Vector3& up, const Vector3& backward, const Vector3& position) {
    return {{right, 0}, {up, 0}, {backward, 0}, {position, 1}};
}

void RequireDistances(float near, float far) {
    // Written as !(x > 0) so that NaN is refused as well. An infinite far distance passes all
    // three checks.
    if (!(near > 0)) throw std::out_of_range("nearPlaneDistance");
    if (!(far > 0)) throw std::out_of_range("farPlaneDistance");
    if (near >= far) throw std::out_of_range("nearPlaneDistance");
}

// Maps the depth from near to far to [0, 1].
float DepthScale(float near, float far) {
    // Infinity divided by minus infinity would be NaN, so the limit -1 is used instead. Otherwise,
    // near 1 and far 101 give -1.01: a point at z = -101 gets depth 102.01 - 1.01 = 101 and w =
    // 101, so 1 after the division.
    return std::isinf(far) ? -1 : far / (near - far);
}

// The determinants of two rows, for each pair of columns.
struct Pairs {
    float C12, C13, C14, C23, C24, C34;

    Pairs(float a1, float a2, float a3, float a4, float b1, float b2, float b3, float b4)
        : C12(a1 * b2 - a2 * b1),
          C13(a1 * b3 - a3 * b1),
          C14(a1 * b4 - a4 * b1),
          C23(a2 * b3 - a3 * b2),
          C24(a2 * b4 - a4 * b2),
          C34(a3 * b4 - a4 * b3) {}
};

// Expands the determinant along the upper two rows: each pair of columns there is multiplied by
// the two remaining columns of the lower rows. The signs alternate with the column numbers, so C13
// and C24 are subtracted.
float DeterminantOf(const Pairs& upper, const Pairs& lower) {
    return upper.C12 * lower.C34 - upper.C13 * lower.C24 + upper.C14 * lower.C23 + upper.C23 * lower.C14 -
           upper.C24 * lower.C13 + upper.C34 * lower.C12;
}

}  // namespace

// ---- Elements

float& Matrix::operator[](std::int32_t index) {
    // The index runs row by row from zero: 6 is row 6 / 4 = 1, column 6 % 4 = 2, thus M23.
    switch (index) {
        case 0:
            return M11;
        case 1:
            return M12;
        case 2:
            return M13;
        case 3:
            return M14;
        case 4:
            return M21;
        case 5:
            return M22;
        case 6:
            return M23;
        case 7:
            return M24;
        case 8:
            return M31;
        case 9:
            return M32;
        case 10:
            return M33;
        case 11:
            return M34;
        case 12:
            return M41;
        case 13:
            return M42;
        case 14:
            return M43;
        case 15:
            return M44;
        default:
            throw std::out_of_range("index");
    }
}

std::array<float, 16> Matrix::ToFloatArray(const Matrix& matrix) {
    // Compiles only while Matrix is trivially copyable and exactly as large as 16 floats. The
    // order of the result is that of the fields in memory.
    return std::bit_cast<std::array<float, 16>>(matrix);
}

// ---- Arithmetic

float Matrix::Determinant() const noexcept {
    return DeterminantOf({M11, M12, M13, M14, M21, M22, M23, M24}, {M31, M32, M33, M34, M41, M42, M43, M44});
}

bool Matrix::Invert(const Matrix& m, Matrix& result) {
    const Pairs u(m.M11, m.M12, m.M13, m.M14, m.M21, m.M22, m.M23, m.M24);
    const Pairs l(m.M31, m.M32, m.M33, m.M34, m.M41, m.M42, m.M43, m.M44);
    const float determinant = DeterminantOf(u, l);
    // Only an exact zero counts as singular. The result is then filled with NaN, so a caller that
    // ignores the return value does not go on with an old matrix.
    if (determinant == 0) {
        constexpr float nan = std::numeric_limits<float>::quiet_NaN();
        result = Each([](float) { return nan; }, m);
        return false;
    }
    const float s = 1 / determinant;
    // The transposed cofactors, divided by the determinant. The first two columns need the pairs
    // of the lower rows, the last two those of the upper rows. For a scaling by 2 the determinant
    // is 8, and M11 is 2 * 2 / 8 = 0.5. All elements are computed before the assignment, so result
    // may be the same object as m.
    result = {(m.M22 * l.C34 - m.M23 * l.C24 + m.M24 * l.C23) * s,
              (-m.M12 * l.C34 + m.M13 * l.C24 - m.M14 * l.C23) * s,
              (m.M42 * u.C34 - m.M43 * u.C24 + m.M44 * u.C23) * s,
              (-m.M32 * u.C34 + m.M33 * u.C24 - m.M34 * u.C23) * s,
              (-m.M21 * l.C34 + m.M23 * l.C14 - m.M24 * l.C13) * s,
              (m.M11 * l.C34 - m.M13 * l.C14 + m.M14 * l.C13) * s,
              (-m.M41 * u.C34 + m.M43 * u.C14 - m.M44 * u.C13) * s,
              (m.M31 * u.C34 - m.M33 * u.C14 + m.M34 * u.C13) * s,
              (m.M21 * l.C24 - m.M22 * l.C14 + m.M24 * l.C12) * s,
              (-m.M11 * l.C24 + m.M12 * l.C14 - m.M14 * l.C12) * s,
              (m.M41 * u.C24 - m.M42 * u.C14 + m.M44 * u.C12) * s,
              (-m.M31 * u.C24 + m.M32 * u.C14 - m.M34 * u.C12) * s,
              (-m.M21 * l.C23 + m.M22 * l.C13 - m.M23 * l.C12) * s,
              (m.M11 * l.C23 - m.M12 * l.C13 + m.M13 * l.C12) * s,
              (-m.M41 * u.C23 + m.M42 * u.C13 - m.M43 * u.C12) * s,
              (m.M31 * u.C23 - m.M32 * u.C13 + m.M33 * u.C12) * s};
    return true;
}

Matrix Matrix::Invert(const Matrix& m) {
    Matrix result;
    // The return value is dropped here: a singular matrix shows itself only by its NaN elements.
    Invert(m, result);
    return result;
}

// Reads the scale from the lengths of the three axis rows. On failure the translation and scale
// are still set, and the rotation is the identity.
bool Matrix::Decompose(Vector3& scale, Quaternion& rotation, Vector3& translation) const {
    translation = Translation();
    scale = {Right().Length(), Up().Length(), Backward().Length()};
    // In a mirrored matrix, one axis is turned round.
    if (Vector3::Dot(Vector3::Cross(Right(), Up()), Backward()) < 0) scale.X = -scale.X;
    rotation = Quaternion::Identity;
    if (!(scale.X != 0 && scale.Y != 0 && scale.Z != 0)) return false;
    const Vector3 x = Right() / scale.X, y = Up() / scale.Y, z = Backward() / scale.Z;
    // The rows of a pure rotation are perpendicular, so these products are near zero. A sheared
    // matrix with the rows (1, 0, 0) and (1, 1, 0) gives about 0.707 and is refused. The negated
    // comparison below refuses NaN, too.
    const float skew =
        std::fabs(Vector3::Dot(x, y)) + std::fabs(Vector3::Dot(y, z)) + std::fabs(Vector3::Dot(z, x));
    if (!(skew < 0.001f)) return false;
    rotation = Quaternion::CreateFromRotationMatrix(FromRows(x, y, z, Vector3::Zero));
    return true;
}

// ---- Creation

Matrix Matrix::CreateRotationX(float radians) {
    // A positive angle turns Y toward Z. In the same way, CreateRotationY turns Z toward X, and
    // CreateRotationZ turns X toward Y.
    const float s = Sin(radians), c = Cos(radians);
    return {Vector4::UnitX, {0, c, s, 0}, {0, -s, c, 0}, Vector4::UnitW};
}
Matrix Matrix::CreateRotationY(float radians) {
    const float s = Sin(radians), c = Cos(radians);
    return {{c, 0, -s, 0}, Vector4::UnitY, {s, 0, c, 0}, Vector4::UnitW};
}
Matrix Matrix::CreateRotationZ(float radians) {
    const float s = Sin(radians), c = Cos(radians);
    return {{c, s, 0, 0}, {-s, c, 0, 0}, Vector4::UnitZ, Vector4::UnitW};
}

// The axis must have unit length, as it is not normalized here. With the axis (0, 0, 1) the
// elements become those of CreateRotationZ.
Matrix Matrix::CreateFromAxisAngle(const Vector3& axis, float angle) {
    const auto& [x, y, z] = std::array{axis.X, axis.Y, axis.Z};
    const float s = Sin(angle), c = Cos(angle), rest = 1 - c;
    return {x * x * rest + c,
            x * y * rest + s * z,
            x * z * rest - s * y,
            0,
            x * y * rest - s * z,
            y * y * rest + c,
            y * z * rest + s * x,
            0,
            x * z * rest + s * y,
            y * z * rest - s * x,
            z * z * rest + c,
            0,
            0,
            0,
            0,
            1};
}

Matrix Matrix::CreateFromYawPitchRoll(float yaw, float pitch, float roll) {
    return CreateFromQuaternion(Quaternion::CreateFromYawPitchRoll(yaw, pitch, roll));
}

Matrix Matrix::CreateWorld(const Vector3& position, const Vector3& forward, const Vector3& up) {
    const Vector3 backward = Vector3::Normalize(-forward);
    // Up need not be perpendicular to forward, since the true up is computed anew from the other
    // two axes. It must not be parallel to forward, because the cross product would be zero.
    const Vector3 right = Vector3::Normalize(Vector3::Cross(up, backward));
    return FromRows(right, Vector3::Cross(backward, right), backward, position);
}

Matrix Matrix::CreateLookAt(const Vector3& cameraPosition, const Vector3& cameraTarget,
                            const Vector3& cameraUpVector) {
    const Vector3 z = Vector3::Normalize(cameraPosition - cameraTarget);
    const Vector3 x = Vector3::Normalize(Vector3::Cross(cameraUpVector, z));
    const Vector3 y = Vector3::Cross(z, x);
    // The inverse of the camera's world matrix: the axes stand in columns, and the position is
    // projected on each and negated. A camera at (0, 0, 5) that looks at the origin gets the last
    // row (0, 0, -5, 1), so the origin lies 5 in front of it.
    return {{x.X, y.X, z.X, 0},
            {x.Y, y.Y, z.Y, 0},
            {x.Z, y.Z, z.Z, 0},
            {-Vector3::Dot(x, cameraPosition), -Vector3::Dot(y, cameraPosition),
             -Vector3::Dot(z, cameraPosition), 1}};
}

namespace {

// The direction from the camera to the object. When both are at the same place, the opposite of the forward
// vector.
Vector3 Sight(const Vector3& objectPosition, const Vector3& cameraPosition,
              const Vector3& cameraForwardVector) {
    const Vector3 way = objectPosition - cameraPosition;
    // The limit applies to the squared length, so it means a distance of 0.01.
    return way.LengthSquared() < 0.0001f ? -cameraForwardVector : Vector3::Normalize(way);
}

}  // namespace

Matrix Matrix::CreateBillboard(const Vector3& objectPosition, const Vector3& cameraPosition,
                               const Vector3& cameraUpVector, const Vector3& cameraForwardVector) {
    const Vector3 z = Sight(objectPosition, cameraPosition, cameraForwardVector);
    const Vector3 x = Vector3::Normalize(Vector3::Cross(cameraUpVector, z));
    return FromRows(x, Vector3::Cross(z, x), z, objectPosition);
}

Matrix Matrix::CreateConstrainedBillboard(const Vector3& objectPosition, const Vector3& cameraPosition,
                                          const Vector3& rotateAxis, const Vector3& cameraForwardVector,
                                          const Vector3& objectForwardVector) {
    // Two directions that are nearer to each other than 3.4 degrees count as the same: they hardly span a
    // plane.
    const auto isAlongAxis = [&](const Vector3& direction) {
        // The absolute value makes opposite directions count as well. The product is a cosine only
        // if the axis and the direction have unit length.
        return std::fabs(Vector3::Dot(rotateAxis, direction)) > 0.9982547f;
    };
    Vector3 z = Sight(objectPosition, cameraPosition, cameraForwardVector);
    // Each fallback is tried only if the one before lies along the axis. Forward and Right are
    // perpendicular, so the axis cannot lie along both, and the cross product below does not
    // vanish.
    if (isAlongAxis(z)) z = objectForwardVector;
    if (isAlongAxis(z)) z = isAlongAxis(Vector3::Forward) ? Vector3::Right : Vector3::Forward;
    const Vector3 x = Vector3::Normalize(Vector3::Cross(rotateAxis, z));
    // The axis stays as the up row unchanged, and the third row is made perpendicular to it. The
    // object thus turns about the axis alone.
    return FromRows(x, rotateAxis, Vector3::Normalize(Vector3::Cross(x, rotateAxis)), objectPosition);
}

Matrix Matrix::CreatePerspectiveFieldOfView(float fieldOfView, float aspectRatio, float nearPlaneDistance,
                                            float farPlaneDistance) {
    if (!(fieldOfView > 0 && fieldOfView < MathHelper::Pi)) throw std::out_of_range("fieldOfView");
    RequireDistances(nearPlaneDistance, farPlaneDistance);
    // The cotangent of half the angle: at 90 degrees it is 1, so a point as high as it is far away
    // lands on the upper edge. The -1 in the third row sets w to the distance in front of the
    // camera.
    const auto s = static_cast<float>(1 / Trigonometry::Tan(fieldOfView * 0.5f));
    const float depth = DepthScale(nearPlaneDistance, farPlaneDistance);
    return {
        {s / aspectRatio, 0, 0, 0}, {0, s, 0, 0}, {0, 0, depth, -1}, {0, 0, nearPlaneDistance * depth, 0}};
}

Matrix Matrix::CreatePerspective(float width, float height, float nearPlaneDistance, float farPlaneDistance) {
    // Width and height are measured at the near plane.
    return CreatePerspectiveOffCenter(-width / 2, width / 2, -height / 2, height / 2, nearPlaneDistance,
                                      farPlaneDistance);
}

Matrix Matrix::CreatePerspectiveOffCenter(float left, float right, float bottom, float top,
                                          float nearPlaneDistance, float farPlaneDistance) {
    RequireDistances(nearPlaneDistance, farPlaneDistance);
    const float depth = DepthScale(nearPlaneDistance, farPlaneDistance);
    // Left and right must differ, and so must top and bottom, as their differences are divisors.
    // The third row shifts an uneven volume to the middle: with left 0, right 2 and near 1, a
    // point at x = 2, z = -1 gets 2 - 1 = 1, the right edge.
    return {{2 * nearPlaneDistance / (right - left), 0, 0, 0},
            {0, 2 * nearPlaneDistance / (top - bottom), 0, 0},
            {(left + right) / (right - left), (top + bottom) / (top - bottom), depth, -1},
            {0, 0, nearPlaneDistance * depth, 0}};
}

Matrix Matrix::CreatePerspectiveOffCenter(const Rectangle& volume, float nearPlaneDistance,
                                          float farPlaneDistance) {
    // Y grows downward in the rectangle, so its larger Y is the bottom.
    return CreatePerspectiveOffCenter(static_cast<float>(volume.X),
                                      static_cast<float>(volume.X + volume.Width),
                                      static_cast<float>(volume.Y + volume.Height),
                                      static_cast<float>(volume.Y), nearPlaneDistance, farPlaneDistance);
}

Matrix Matrix::CreateOrthographic(float width, float height, float zNearPlane, float zFarPlane) {
    return CreateOrthographicOffCenter(-width / 2, width / 2, -height / 2, height / 2, zNearPlane, zFarPlane);
}

Matrix Matrix::CreateOrthographicOffCenter(float left, float right, float bottom, float top, float zNearPlane,
                                           float zFarPlane) {
    // No division by distance follows, as w stays 1. Near may be zero or negative, but must not
    // equal far. A point at z = -zNearPlane gets depth 0, one at -zFarPlane gets 1.
    return {{2 / (right - left), 0, 0, 0},
            {0, 2 / (top - bottom), 0, 0},
            {0, 0, 1 / (zNearPlane - zFarPlane), 0},
            {(left + right) / (left - right), (top + bottom) / (bottom - top),
             zNearPlane / (zNearPlane - zFarPlane), 1}};
}

Matrix Matrix::CreateOrthographicOffCenter(const Rectangle& volume, float zNearPlane, float zFarPlane) {
    return CreateOrthographicOffCenter(
        static_cast<float>(volume.X), static_cast<float>(volume.X + volume.Width),
        static_cast<float>(volume.Y + volume.Height), static_cast<float>(volume.Y), zNearPlane, zFarPlane);
}

// Slides each point along the light onto the plane. The result must be divided by w, which is the
// product of normal and light, and zero for light parallel to the plane. With the plane y = 0 and
// the light (1, -1, 0), the point (0, 2, 0) becomes (-2, 0, 0) with w = -1, thus (2, 0, 0).
Matrix Matrix::CreateShadow(const Vector3& lightDirection, const Plane& plane) {
    const float length = plane.Normal.Length();
    const Vector4 p(plane.Normal / length, plane.D / length);
    const Vector4 light(lightDirection, 0);
    const float dot = Vector4::Dot(p, light);
    return {Vector4::UnitX * dot - light * p.X, Vector4::UnitY * dot - light * p.Y,
            Vector4::UnitZ * dot - light * p.Z, Vector4::UnitW * dot - light * p.W};
}

Matrix Matrix::CreateReflection(const Plane& value) {
    const float length = value.Normal.Length();
    const Vector4 p(value.Normal / length, value.D / length);
    // Moves a point back by twice its distance from the plane. For the plane y = 1 (normal (0, 1,
    // 0), D = -1), y = 3 has the distance 2 and becomes 3 - 4 = -1.
    const Vector4 back(Vector3(p) * -2, 0);
    return {Vector4::UnitX + back * p.X, Vector4::UnitY + back * p.Y, Vector4::UnitZ + back * p.Z,
            Vector4::UnitW + back * p.W};
}

// ---- Texts

std::string Matrix::ToString() const {
    std::string text;
    for (std::int32_t i = 0; i < 16; ++i) {
        const std::string name = "M" + std::to_string(i / 4 + 1) + std::to_string(i % 4 + 1) + ":";
        // Every fourth element closes the braces of one row and opens the next.
        text += (i == 0 ? "{" : i % 4 == 0 ? "} {" : " ") + name + ToText((*this)[i]);
    }
    return text + "}";
}

std::string Matrix::DebugDisplayString() const {
    if (*this == Identity) return "Identity";
    std::string text;
    for (std::int32_t i = 0; i < 16; ++i)
        text += (i == 0 ? "( " : i % 4 == 0 ? " )  \r\n( " : "  ") + ToText((*this)[i]);
    return text + " )";
}

std::int32_t Matrix::GetHashCode() const noexcept {
    std::int32_t hash = 0;
    // The sum ignores the order of the elements, so a matrix and its transposed form share a hash.
    for (const float element : ToFloatArray(*this)) hash += FloatHash(element);
    return hash;
}

}  // namespace Varnis::Geometry
