#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "base/geometry/Quaternion.h"
#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector4.h"

namespace Varnis::Geometry {

struct Plane;

// A transform of 4 x 4 floats, row by row in memory. It acts on row vectors: a point p becomes p x M, the
// translation stands in the fourth row, and in A x B the transform A acts first. Angles are in radians, the
// frame is right-handed, and projections map the depth to [0, 1].
//
// Functions with a parameter `result` write their result there; it may be one of the arguments.
struct Matrix {
    float M11 = 0, M12 = 0, M13 = 0, M14 = 0;
    float M21 = 0, M22 = 0, M23 = 0, M24 = 0;
    float M31 = 0, M32 = 0, M33 = 0, M34 = 0;
    float M41 = 0, M42 = 0, M43 = 0, M44 = 0;

    constexpr Matrix() = default;
    constexpr Matrix(float m11, float m12, float m13, float m14, float m21, float m22, float m23, float m24,
                     float m31, float m32, float m33, float m34, float m41, float m42, float m43, float m44)
        : M11(m11),
          M12(m12),
          M13(m13),
          M14(m14),
          M21(m21),
          M22(m22),
          M23(m23),
          M24(m24),
          M31(m31),
          M32(m32),
          M33(m33),
          M34(m34),
          M41(m41),
          M42(m42),
          M43(m43),
          M44(m44) {}
    constexpr Matrix(const Vector4& row1, const Vector4& row2, const Vector4& row3, const Vector4& row4)
        : Matrix(row1.X, row1.Y, row1.Z, row1.W, row2.X, row2.Y, row2.Z, row2.W, row3.X, row3.Y, row3.Z,
                 row3.W, row4.X, row4.Y, row4.Z, row4.W) {}

    static const Matrix Identity;

    // ---- Elements, from 0 to 15, row by row. Any other index raises std::out_of_range.

    float& operator[](std::int32_t index);
    float operator[](std::int32_t index) const { return const_cast<Matrix&>(*this)[index]; }
    float& operator()(std::int32_t row, std::int32_t column) { return (*this)[row * 4 + column]; }
    float operator()(std::int32_t row, std::int32_t column) const { return (*this)[row * 4 + column]; }
    static std::array<float, 16> ToFloatArray(const Matrix& matrix);

    // ---- The rows of an object's place in the world

    constexpr Vector3 Right() const { return {M11, M12, M13}; }
    constexpr Vector3 Left() const { return -Right(); }
    constexpr Vector3 Up() const { return {M21, M22, M23}; }
    constexpr Vector3 Down() const { return -Up(); }
    constexpr Vector3 Backward() const { return {M31, M32, M33}; }
    constexpr Vector3 Forward() const { return -Backward(); }
    constexpr Vector3 Translation() const { return {M41, M42, M43}; }
    // The diagonal, not the lengths of the rows.
    constexpr Vector3 Scale() const { return {M11, M22, M33}; }
    Quaternion Rotation() const { return Quaternion::CreateFromRotationMatrix(*this); }

    constexpr void SetRight(const Vector3& value) { M11 = value.X, M12 = value.Y, M13 = value.Z; }
    constexpr void SetLeft(const Vector3& value) { SetRight(-value); }
    constexpr void SetUp(const Vector3& value) { M21 = value.X, M22 = value.Y, M23 = value.Z; }
    constexpr void SetDown(const Vector3& value) { SetUp(-value); }
    constexpr void SetBackward(const Vector3& value) { M31 = value.X, M32 = value.Y, M33 = value.Z; }
    constexpr void SetForward(const Vector3& value) { SetBackward(-value); }
    constexpr void SetTranslation(const Vector3& value) { M41 = value.X, M42 = value.Y, M43 = value.Z; }
    constexpr void SetScale(const Vector3& value) { M11 = value.X, M22 = value.Y, M33 = value.Z; }

    // ---- Arithmetic. Products join transforms; sums, and quotients of two matrices, go element by element.

    friend constexpr bool operator==(const Matrix&, const Matrix&) = default;
    friend constexpr Matrix operator+(const Matrix& a, const Matrix& b) {
        return Each([](float x, float y) { return x + y; }, a, b);
    }
    friend constexpr Matrix operator-(const Matrix& a, const Matrix& b) {
        return Each([](float x, float y) { return x - y; }, a, b);
    }
    friend constexpr Matrix operator/(const Matrix& a, const Matrix& b) {
        return Each([](float x, float y) { return x / y; }, a, b);
    }
    friend constexpr Matrix operator-(const Matrix& m) {
        return Each([](float x) { return -x; }, m);
    }
    friend constexpr Matrix operator*(const Matrix& m, float scale) {
        return Each([scale](float x) { return x * scale; }, m);
    }
    friend constexpr Matrix operator/(const Matrix& m, float divider) { return m * (1 / divider); }
    friend constexpr Matrix operator*(const Matrix& a, const Matrix& b) {
        const auto row = [&b](float x, float y, float z, float w) {
            return Vector4(
                x * b.M11 + y * b.M21 + z * b.M31 + w * b.M41, x * b.M12 + y * b.M22 + z * b.M32 + w * b.M42,
                x * b.M13 + y * b.M23 + z * b.M33 + w * b.M43, x * b.M14 + y * b.M24 + z * b.M34 + w * b.M44);
        };
        return {row(a.M11, a.M12, a.M13, a.M14), row(a.M21, a.M22, a.M23, a.M24),
                row(a.M31, a.M32, a.M33, a.M34), row(a.M41, a.M42, a.M43, a.M44)};
    }

    static constexpr Matrix Add(const Matrix& a, const Matrix& b) { return a + b; }
    static constexpr Matrix Subtract(const Matrix& a, const Matrix& b) { return a - b; }
    static constexpr Matrix Negate(const Matrix& m) { return -m; }
    static constexpr Matrix Multiply(const Matrix& a, const Matrix& b) { return a * b; }
    static constexpr Matrix Multiply(const Matrix& m, float scale) { return m * scale; }
    static constexpr Matrix Divide(const Matrix& a, const Matrix& b) { return a / b; }
    static constexpr Matrix Divide(const Matrix& m, float divider) { return m / divider; }
    static constexpr Matrix Lerp(const Matrix& a, const Matrix& b, float amount) {
        return a + (b - a) * amount;
    }
    static constexpr Matrix Transpose(const Matrix& m) {
        return {m.M11, m.M21, m.M31, m.M41, m.M12, m.M22, m.M32, m.M42,
                m.M13, m.M23, m.M33, m.M43, m.M14, m.M24, m.M34, m.M44};
    }
    // When there is no inverse, every element of the result is NaN, and the second form returns false.
    static Matrix Invert(const Matrix& m);
    static bool Invert(const Matrix& m, Matrix& result);
    float Determinant() const noexcept;
    // Takes scale, rotation and translation apart. Returns false, with no rotation, for a skewed matrix or a
    // scale of 0.
    bool Decompose(Vector3& scale, Quaternion& rotation, Vector3& translation) const;

    // ---- Creation

    static constexpr Matrix CreateTranslation(const Vector3& position) {
        return {Vector4::UnitX, Vector4::UnitY, Vector4::UnitZ, {position, 1}};
    }
    static constexpr Matrix CreateTranslation(float x, float y, float z) {
        return CreateTranslation({x, y, z});
    }
    static constexpr Matrix CreateScale(const Vector3& scales) {
        return {{scales.X, 0, 0, 0}, {0, scales.Y, 0, 0}, {0, 0, scales.Z, 0}, Vector4::UnitW};
    }
    static constexpr Matrix CreateScale(float x, float y, float z) { return CreateScale({x, y, z}); }
    static constexpr Matrix CreateScale(float scale) { return CreateScale(Vector3(scale)); }
    static Matrix CreateRotationX(float radians);
    static Matrix CreateRotationY(float radians);
    // From +X towards +Y.
    static Matrix CreateRotationZ(float radians);
    // The axis must have length 1.
    static Matrix CreateFromAxisAngle(const Vector3& axis, float angle);
    static constexpr Matrix CreateFromQuaternion(const Quaternion& q) {
        const auto& [x, y, z, w] = q;
        return {1 - 2 * (y * y + z * z),
                2 * (x * y + w * z),
                2 * (x * z - w * y),
                0,
                2 * (x * y - w * z),
                1 - 2 * (x * x + z * z),
                2 * (y * z + w * x),
                0,
                2 * (x * z + w * y),
                2 * (y * z - w * x),
                1 - 2 * (x * x + y * y),
                0,
                0,
                0,
                0,
                1};
    }
    static Matrix CreateFromYawPitchRoll(float yaw, float pitch, float roll);

    // CreateWorld places an object in the world. CreateLookAt is the view of a camera, which looks along its
    // -Z.
    static Matrix CreateWorld(const Vector3& position, const Vector3& forward, const Vector3& up);
    static Matrix CreateLookAt(const Vector3& cameraPosition, const Vector3& cameraTarget,
                               const Vector3& cameraUpVector);
    // Turns an object to the camera; the constrained one only turns about an axis. cameraForwardVector counts
    // when the camera stands at the object, objectForwardVector when the camera looks along the axis.
    static Matrix CreateBillboard(const Vector3& objectPosition, const Vector3& cameraPosition,
                                  const Vector3& cameraUpVector, const Vector3& cameraForwardVector);
    static Matrix CreateConstrainedBillboard(const Vector3& objectPosition, const Vector3& cameraPosition,
                                             const Vector3& rotateAxis, const Vector3& cameraForwardVector,
                                             const Vector3& objectForwardVector);

    // A field of view outside (0, pi), and distances that are not 0 < near < far, raise std::out_of_range.
    static Matrix CreatePerspectiveFieldOfView(float fieldOfView, float aspectRatio, float nearPlaneDistance,
                                               float farPlaneDistance);
    static Matrix CreatePerspective(float width, float height, float nearPlaneDistance,
                                    float farPlaneDistance);
    static Matrix CreatePerspectiveOffCenter(float left, float right, float bottom, float top,
                                             float nearPlaneDistance, float farPlaneDistance);
    static Matrix CreatePerspectiveOffCenter(const Rectangle& viewingVolume, float nearPlaneDistance,
                                             float farPlaneDistance);
    static Matrix CreateOrthographic(float width, float height, float zNearPlane, float zFarPlane);
    static Matrix CreateOrthographicOffCenter(float left, float right, float bottom, float top,
                                              float zNearPlane, float zFarPlane);
    static Matrix CreateOrthographicOffCenter(const Rectangle& viewingVolume, float zNearPlane,
                                              float zFarPlane);

    // A shadow on the plane, along the light; and a mirror image behind the plane.
    static Matrix CreateShadow(const Vector3& lightDirection, const Plane& plane);
    static Matrix CreateReflection(const Plane& value);

    // "{M11:1 M12:0 M13:0 M14:0} {M21:0 …"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

private:
    template <class Function, class... Matrices>
    static constexpr Matrix Each(Function f, const Matrices&... m) {
        return {f(m.M11...), f(m.M12...), f(m.M13...), f(m.M14...), f(m.M21...), f(m.M22...),
                f(m.M23...), f(m.M24...), f(m.M31...), f(m.M32...), f(m.M33...), f(m.M34...),
                f(m.M41...), f(m.M42...), f(m.M43...), f(m.M44...)};
    }
};

inline constexpr Matrix Matrix::Identity{Vector4::UnitX, Vector4::UnitY, Vector4::UnitZ, Vector4::UnitW};

constexpr Vector2 Vector2::Transform(const Vector2& p, const Matrix& m) {
    return {p.X * m.M11 + p.Y * m.M21 + m.M41, p.X * m.M12 + p.Y * m.M22 + m.M42};
}
constexpr Vector2 Vector2::TransformNormal(const Vector2& n, const Matrix& m) {
    return {n.X * m.M11 + n.Y * m.M21, n.X * m.M12 + n.Y * m.M22};
}
constexpr Vector3 Vector3::Transform(const Vector3& p, const Matrix& m) {
    return {p.X * m.M11 + p.Y * m.M21 + p.Z * m.M31 + m.M41, p.X * m.M12 + p.Y * m.M22 + p.Z * m.M32 + m.M42,
            p.X * m.M13 + p.Y * m.M23 + p.Z * m.M33 + m.M43};
}
constexpr Vector3 Vector3::TransformNormal(const Vector3& n, const Matrix& m) {
    return {n.X * m.M11 + n.Y * m.M21 + n.Z * m.M31, n.X * m.M12 + n.Y * m.M22 + n.Z * m.M32,
            n.X * m.M13 + n.Y * m.M23 + n.Z * m.M33};
}
constexpr Vector4 Vector4::Transform(const Vector4& v, const Matrix& m) {
    return {v.X * m.M11 + v.Y * m.M21 + v.Z * m.M31 + v.W * m.M41,
            v.X * m.M12 + v.Y * m.M22 + v.Z * m.M32 + v.W * m.M42,
            v.X * m.M13 + v.Y * m.M23 + v.Z * m.M33 + v.W * m.M43,
            v.X * m.M14 + v.Y * m.M24 + v.Z * m.M34 + v.W * m.M44};
}
constexpr Vector4 Vector4::Transform(const Vector3& position, const Matrix& matrix) {
    return Transform(Vector4(position, 1), matrix);
}
constexpr Vector4 Vector4::Transform(const Vector2& position, const Matrix& matrix) {
    return Transform(Vector4(position, 0, 1), matrix);
}

}  // namespace Varnis::Geometry
