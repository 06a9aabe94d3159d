#pragma once

#include <cmath>
#include <cstdint>
#include <limits>
#include <span>
#include <string>

#include "base/geometry/VectorFunctions.h"

namespace Varnis::Geometry {

struct Matrix;
struct Point;
struct Quaternion;
struct Vector3;
struct Vector4;

// Two floats: a point, a direction or a size. Any float may stand in them.
struct Vector2 : VectorFunctions<Vector2> {
    float X = 0;
    float Y = 0;

    constexpr Vector2() = default;
    constexpr Vector2(float x, float y) : X(x), Y(y) {}
    explicit constexpr Vector2(float value) : X(value), Y(value) {}
    // The further components are dropped.
    constexpr Vector2(const Vector3& value);
    constexpr Vector2(const Vector4& value);

    // Callers use NaN to mean "no point".
    static const Vector2 NaN;
    static const Vector2 Zero;
    static const Vector2 One;
    static const Vector2 UnitX;
    static const Vector2 UnitY;

    friend constexpr bool operator==(const Vector2&, const Vector2&) = default;
    friend constexpr Vector2 operator+(const Vector2& a, const Vector2& b) { return {a.X + b.X, a.Y + b.Y}; }
    friend constexpr Vector2 operator-(const Vector2& a, const Vector2& b) { return {a.X - b.X, a.Y - b.Y}; }
    friend constexpr Vector2 operator*(const Vector2& a, const Vector2& b) { return {a.X * b.X, a.Y * b.Y}; }
    friend constexpr Vector2 operator/(const Vector2& a, const Vector2& b) { return {a.X / b.X, a.Y / b.Y}; }
    friend constexpr Vector2 operator*(const Vector2& v, float scale) { return {v.X * scale, v.Y * scale}; }
    friend constexpr Vector2 operator*(float scale, const Vector2& v) { return v * scale; }
    friend constexpr Vector2 operator/(const Vector2& v, float divider) {
        return {v.X / divider, v.Y / divider};
    }
    // Never gives a negative zero.
    friend constexpr Vector2 operator-(const Vector2& v) { return {0 - v.X, 0 - v.Y}; }

    using VectorFunctions::Distance;
    using VectorFunctions::DistanceSquared;
    using VectorFunctions::Dot;
    using VectorFunctions::Normalize;

    static constexpr float Dot(const Vector2& a, const Vector2& b) { return a.X * b.X + a.Y * b.Y; }

    constexpr float LengthSquared() const { return Dot(*this, *this); }
    float Length() const { return std::sqrt(LengthSquared()); }
    static constexpr float DistanceSquared(const Vector2& a, const Vector2& b) {
        return (a - b).LengthSquared();
    }
    static float Distance(const Vector2& a, const Vector2& b) { return (a - b).Length(); }

    // The same direction with length 1; NaN for a vector of length 0.
    static Vector2 Normalize(const Vector2& v) { return v * (1 / v.Length()); }
    void Normalize() { *this = Normalize(*this); }

    // The vector after it has bounced off a wall. The wall's normal must have length 1.
    static constexpr Vector2 Reflect(const Vector2& vector, const Vector2& normal) {
        return vector - normal * (2 * Dot(vector, normal));
    }
    static constexpr void Reflect(const Vector2& vector, const Vector2& normal, Vector2& result) {
        result = Reflect(vector, normal);
    }

    // Transform moves and turns a point. TransformNormal is for directions: it leaves out the translation.
    // See Matrix.h.
    static constexpr Vector2 Transform(const Vector2& position, const Matrix& matrix);
    static constexpr Vector2 TransformNormal(const Vector2& normal, const Matrix& matrix);
    // Turns the vector in space and drops the Z that it gets.
    static constexpr Vector2 Transform(const Vector2& value, const Quaternion& rotation);

    template <class By>
    static constexpr void Transform(const Vector2& value, const By& by, Vector2& result) {
        result = Transform(value, by);
    }
    template <class By>
    static constexpr void TransformNormal(const Vector2& normal, const By& by, Vector2& result) {
        result = TransformNormal(normal, by);
    }

    // Transform `length` elements of an array, or all. Raise std::invalid_argument when the elements do not
    // fit.
    static void Transform(std::span<const Vector2> sourceArray, std::int32_t sourceIndex,
                          const Matrix& matrix, std::span<Vector2> destinationArray,
                          std::int32_t destinationIndex, std::int32_t length);
    static void Transform(std::span<const Vector2> sourceArray, std::int32_t sourceIndex,
                          const Quaternion& rotation, std::span<Vector2> destinationArray,
                          std::int32_t destinationIndex, std::int32_t length);
    static void TransformNormal(std::span<const Vector2> sourceArray, std::int32_t sourceIndex,
                                const Matrix& matrix, std::span<Vector2> destinationArray,
                                std::int32_t destinationIndex, std::int32_t length);
    static void Transform(std::span<const Vector2> sourceArray, const Matrix& matrix,
                          std::span<Vector2> destinationArray);
    static void Transform(std::span<const Vector2> sourceArray, const Quaternion& rotation,
                          std::span<Vector2> destinationArray);
    static void TransformNormal(std::span<const Vector2> sourceArray, const Matrix& matrix,
                                std::span<Vector2> destinationArray);

    constexpr bool IsNaN() const { return X != X || Y != Y; }
    // Cuts each component toward zero.
    Point ToPoint() const noexcept;

    // "{X:1 Y:2.5}"
    std::string ToString() const;
    std::string DebugDisplayString() const;
    std::int32_t GetHashCode() const noexcept;

    template <class Archive>
    void io(Archive& archive) {
        archive.F32(X);
        archive.F32(Y);
    }
};

inline constexpr Vector2 Vector2::NaN{std::numeric_limits<float>::quiet_NaN()};
inline constexpr Vector2 Vector2::Zero{0, 0};
inline constexpr Vector2 Vector2::One{1, 1};
inline constexpr Vector2 Vector2::UnitX{1, 0};
inline constexpr Vector2 Vector2::UnitY{0, 1};

}  // namespace Varnis::Geometry
