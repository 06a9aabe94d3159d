/*
 * Represents rotations as four floats and offers the algebra to join, invert, blend and apply
 * them. The operators and the static functions that return a value do the work; the members and
 * the forms with a result parameter pass on to them. Products, sums and scaling do not restore the
 * length, so long chains of them need a Normalize now and then. The transforms of Vector2 and
 * Vector3 by a quaternion are defined at the end, where the type is complete.
 */
#pragma once

#include <cmath>
#include <cstdint>
#include <string>

#include "base/geometry/Vector3.h"

namespace Varnis::Geometry {

// A declaration is enough here, and it avoids a circle, since the header of Matrix includes this
// one.
struct Matrix;

// A rotation: (X, Y, Z) is the vector part, W the scalar part. A rotation has length 1; only Normalize and
// Lerp make sure of that. In a product, the right factor turns first. Angles are in radians: yaw turns about
// +Y, pitch about +X, roll about +Z.
//
// Functions with a parameter `result` write their result there; it may be one of the arguments.
struct Quaternion {
    float X = 0;
    float Y = 0;
    float Z = 0;
    float W = 0;

    // Gives all zeros, which is not a rotation; start from Identity to turn nothing.
    constexpr Quaternion() = default;
    constexpr Quaternion(float x, float y, float z, float w) : X(x), Y(y), Z(z), W(w) {}
    // Takes both parts as they are, without normalising.
    constexpr Quaternion(const Vector3& vectorPart, float scalarPart)
        : X(vectorPart.X), Y(vectorPart.Y), Z(vectorPart.Z), W(scalarPart) {}

    // No rotation.
    static const Quaternion Identity;

    constexpr Vector3 Xyz() const { return {X, Y, Z}; }
    // W stays, so the length usually changes, and the caller has to restore it for a rotation.
    constexpr void SetXyz(const Vector3& value) { *this = {value, W}; }

    // Compares the components exactly. q and -q turn alike but are not equal, and a NaN makes a
    // quaternion unequal even to itself.
    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;
    // A plain sum of components, useful for blending; it does not join two rotations.
    friend constexpr Quaternion operator+(const Quaternion& a, const Quaternion& b) {
        return {a.X + b.X, a.Y + b.Y, a.Z + b.Z, a.W + b.W};
    }
    friend constexpr Quaternion operator-(const Quaternion& a, const Quaternion& b) {
        return {a.X - b.X, a.Y - b.Y, a.Z - b.Z, a.W - b.W};
    }
    // The same rotation in its other form. Conjugate is the one that turns back.
    friend constexpr Quaternion operator-(const Quaternion& q) { return {-q.X, -q.Y, -q.Z, -q.W}; }
    friend constexpr Quaternion operator*(const Quaternion& q, float scale) {
        return {q.X * scale, q.Y * scale, q.Z * scale, q.W * scale};
    }
    // The cross product terms make the order matter: (1, 0, 0, 0) * (0, 1, 0, 0) is (0, 0, 1, 0),
    // and swapping the factors gives (0, 0, -1, 0). The length of the product is the product of
    // the lengths.
    friend constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
        return {
            a.X * b.W + b.X * a.W + (a.Y * b.Z - a.Z * b.Y), a.Y * b.W + b.Y * a.W + (a.Z * b.X - a.X * b.Z),
            a.Z * b.W + b.Z * a.W + (a.X * b.Y - a.Y * b.X), a.W * b.W - (a.X * b.X + a.Y * b.Y + a.Z * b.Z)};
    }
    // Undoes b first and then turns by a, so (a / b) * b gives a again, up to rounding.
    friend constexpr Quaternion operator/(const Quaternion& a, const Quaternion& b) { return a * Inverse(b); }

    static constexpr Quaternion Add(const Quaternion& a, const Quaternion& b) { return a + b; }
    static constexpr Quaternion Subtract(const Quaternion& a, const Quaternion& b) { return a - b; }
    static constexpr Quaternion Negate(const Quaternion& q) { return -q; }
    static constexpr Quaternion Multiply(const Quaternion& a, const Quaternion& b) { return a * b; }
    static constexpr Quaternion Multiply(const Quaternion& q, float scaleFactor) { return q * scaleFactor; }
    static constexpr Quaternion Divide(const Quaternion& a, const Quaternion& b) { return a / b; }
    // Turns by value1 first, then by value2.
    static constexpr Quaternion Concatenate(const Quaternion& value1, const Quaternion& value2) {
        // The factors are swapped because the right one acts first.
        return value2 * value1;
    }
    // For two rotations this is the cosine of half the angle between them, up to its sign. Lerp
    // and Slerp read a negative value as a sign to flip one side.
    static constexpr float Dot(const Quaternion& a, const Quaternion& b) {
        return a.X * b.X + a.Y * b.Y + a.Z * b.Z + a.W * b.W;
    }
    // Reverses the turn when the length is 1, and is then cheaper than Inverse.
    static constexpr Quaternion Conjugate(const Quaternion& q) { return {-q.X, -q.Y, -q.Z, q.W}; }
    // Dividing by the squared length makes this correct for other lengths too: (0, 0, 0, 2)
    // becomes (0, 0, 0, 0.5), and their product is Identity. A length of 0 has no inverse and
    // gives NaN at run time.
    static constexpr Quaternion Inverse(const Quaternion& q) {
        return Conjugate(q) * (1 / q.LengthSquared());
    }
    // (0, 0, 3, 4) has length 5 and becomes (0, 0, 0.6, 0.8). A length of 0 gives NaN.
    static Quaternion Normalize(const Quaternion& q) { return q * (1 / q.Length()); }

    // Both take the shorter way. Lerp normalises; Slerp turns at an even speed.
    static Quaternion Lerp(const Quaternion& a, const Quaternion& b, float amount);
    // From Identity to a quarter turn, an amount of 0.25 gives 22.5 degrees. Both arguments must
    // already have length 1.
    static Quaternion Slerp(const Quaternion& a, const Quaternion& b, float amount);

    // The axis must have length 1.
    static Quaternion CreateFromAxisAngle(const Vector3& axis, float angle);
    // The object rolls first, then pitches, then yaws, all about the fixed axes.
    static Quaternion CreateFromYawPitchRoll(float yaw, float pitch, float roll);
    // Takes the upper 3 x 3 elements, which must be a rotation.
    static Quaternion CreateFromRotationMatrix(const Matrix& matrix);
    // Turns row vectors the other way round than Matrix::CreateFromQuaternion does.
    static void ToMatrix(const Quaternion& q, Matrix& result);
    Matrix ToMatrix() const;
    void ToMatrix(Matrix& result) const { ToMatrix(*this, result); }

    // Needs no square root, so prefer it for comparisons and for Inverse.
    constexpr float LengthSquared() const { return Dot(*this, *this); }
    float Length() const { return std::sqrt(LengthSquared()); }
    void Normalize() { *this = Normalize(*this); }
    constexpr void Conjugate() { *this = Conjugate(*this); }

    // The value is complete before result is written, which is what allows result to be an
    // argument. The forms below work the same way.
    static constexpr void Add(const Quaternion& a, const Quaternion& b, Quaternion& result) {
        result = a + b;
    }
    static constexpr void Subtract(const Quaternion& a, const Quaternion& b, Quaternion& result) {
        result = a - b;
    }
    static constexpr void Negate(const Quaternion& q, Quaternion& result) { result = -q; }
    static constexpr void Multiply(const Quaternion& a, const Quaternion& b, Quaternion& result) {
        result = a * b;
    }
    static constexpr void Multiply(const Quaternion& q, float scaleFactor, Quaternion& result) {
        result = q * scaleFactor;
    }
    static constexpr void Divide(const Quaternion& a, const Quaternion& b, Quaternion& result) {
        result = a / b;
    }
    static constexpr void Concatenate(const Quaternion& value1, const Quaternion& value2,
                                      Quaternion& result) {
        result = value2 * value1;
    }
    static constexpr void Dot(const Quaternion& a, const Quaternion& b, float& result) { result = Dot(a, b); }
    static constexpr void Conjugate(const Quaternion& q, Quaternion& result) { result = Conjugate(q); }
    static constexpr void Inverse(const Quaternion& q, Quaternion& result) { result = Inverse(q); }
    static void Normalize(const Quaternion& q, Quaternion& result) { result = Normalize(q); }
    static void Lerp(const Quaternion& a, const Quaternion& b, float amount, Quaternion& result) {
        result = Lerp(a, b, amount);
    }
    static void Slerp(const Quaternion& a, const Quaternion& b, float amount, Quaternion& result) {
        result = Slerp(a, b, amount);
    }
    static void CreateFromAxisAngle(const Vector3& axis, float angle, Quaternion& result) {
        result = CreateFromAxisAngle(axis, angle);
    }
    static void CreateFromYawPitchRoll(float yaw, float pitch, float roll, Quaternion& result) {
        result = CreateFromYawPitchRoll(yaw, pitch, roll);
    }
    static void CreateFromRotationMatrix(const Matrix& matrix, Quaternion& result) {
        result = CreateFromRotationMatrix(matrix);
    }

    // "{X:0 Y:0 Z:0 W:1}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;
};

// Must follow the struct, because a constant of its own type needs the complete type.
inline constexpr Quaternion Quaternion::Identity{0, 0, 0, 1};

// The product q * v * conjugate(q) written out, which holds for length 1. A quarter turn about +Z
// has z = w = 0.707, so (1, 0, 0) gets X = 1 - 1 = 0 and Y = 1. It agrees with transforming by
// Matrix::CreateFromQuaternion of the same rotation.
constexpr Vector3 Vector3::Transform(const Vector3& value, const Quaternion& rotation) {
    const auto& [x, y, z, w] = rotation;
    const float x2 = x + x, y2 = y + y, z2 = z + z;
    return {value.X * (1 - y * y2 - z * z2) + value.Y * (x * y2 - w * z2) + value.Z * (x * z2 + w * y2),
            value.X * (x * y2 + w * z2) + value.Y * (1 - x * x2 - z * z2) + value.Z * (y * z2 - w * x2),
            value.X * (x * z2 - w * y2) + value.Y * (y * z2 + w * x2) + value.Z * (1 - x * x2 - y * y2)};
}
// Treats the vector as having Z = 0 and drops the Z of the result. A turn about Z keeps the
// length, while 60 degrees about Y shortens (1, 0) to (0.5, 0).
constexpr Vector2 Vector2::Transform(const Vector2& value, const Quaternion& rotation) {
    const auto& [x, y, z, w] = rotation;
    const float x2 = x + x, y2 = y + y, z2 = z + z;
    return {value.X * (1 - y * y2 - z * z2) + value.Y * (x * y2 - w * z2),
            value.X * (x * y2 + w * z2) + value.Y * (1 - x * x2 - z * z2)};
}

}  // namespace Varnis::Geometry
