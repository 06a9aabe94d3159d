/*
 * Gives a vector type its named functions by static inheritance: the vector derives from this
 * template with itself as V. Arithmetic goes through V's operators, the MathHelper functions go
 * through Each, which applies a scalar function component by component, and Dot, Distance and
 * Normalize go back to V's own versions. The forms with `result` wrap the forms that return a
 * value. The array loops are protected, for the vectors' own transforms to call.
 */
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>

#include "base/geometry/MathHelper.h"

namespace Varnis::Geometry {

// What the vectors of every size share. Each function works on the components one by one, as the function of
// the same name in MathHelper does. Functions with a parameter `result` write their result there; it may be
// one of the arguments.
template <class V>
struct VectorFunctions {
    // V is still incomplete when it names this base. That works because these bodies are compiled
    // only when used, by which time V's operators are known.
    static constexpr V Add(const V& a, const V& b) { return a + b; }
    static constexpr V Subtract(const V& a, const V& b) { return a - b; }
    static constexpr V Multiply(const V& a, const V& b) { return a * b; }
    static constexpr V Multiply(const V& v, float scale) { return v * scale; }
    static constexpr V Divide(const V& a, const V& b) { return a / b; }
    static constexpr V Divide(const V& v, float divider) { return v / divider; }
    static constexpr V Negate(const V& v) { return -v; }
    static constexpr V Min(const V& a, const V& b) { return Each(&MathHelper::Min<float>, a, b); }
    static constexpr V Max(const V& a, const V& b) { return Each(&MathHelper::Max<float>, a, b); }
    static constexpr V Clamp(const V& value, const V& min, const V& max) {
        return Each(&MathHelper::Clamp<float>, value, min, max);
    }
    // The lambda holds `amount` fixed so that Each has only components to hand out: (0, 10) and
    // (10, 30) lead to Lerp(0, 10, amount) for X and Lerp(10, 30, amount) for Y.
    static constexpr V Lerp(const V& a, const V& b, float amount) {
        return Each([=](float x, float y) { return MathHelper::Lerp(x, y, amount); }, a, b);
    }
    static constexpr V SmoothStep(const V& a, const V& b, float amount) {
        return Each([=](float x, float y) { return MathHelper::SmoothStep(x, y, amount); }, a, b);
    }
    static constexpr V Barycentric(const V& a, const V& b, const V& c, float amount1, float amount2) {
        return Each(
            [=](float x, float y, float z) { return MathHelper::Barycentric(x, y, z, amount1, amount2); }, a,
            b, c);
    }
    static constexpr V CatmullRom(const V& a, const V& b, const V& c, const V& d, float amount) {
        return Each(
            [=](float x, float y, float z, float w) { return MathHelper::CatmullRom(x, y, z, w, amount); }, a,
            b, c, d);
    }
    static constexpr V Hermite(const V& a, const V& tangent1, const V& b, const V& tangent2, float amount) {
        return Each(
            [=](float x, float s, float y, float t) { return MathHelper::Hermite(x, s, y, t, amount); }, a,
            tangent1, b, tangent2);
    }

    // The returned value is complete before it is assigned, which is what allows `result` to be
    // `a` or `b`.
    static constexpr void Add(const V& a, const V& b, V& result) { result = Add(a, b); }
    static constexpr void Subtract(const V& a, const V& b, V& result) { result = Subtract(a, b); }
    static constexpr void Multiply(const V& a, const V& b, V& result) { result = Multiply(a, b); }
    static constexpr void Multiply(const V& v, float scale, V& result) { result = Multiply(v, scale); }
    static constexpr void Divide(const V& a, const V& b, V& result) { result = Divide(a, b); }
    static constexpr void Divide(const V& v, float divider, V& result) { result = Divide(v, divider); }
    static constexpr void Negate(const V& v, V& result) { result = Negate(v); }
    static constexpr void Min(const V& a, const V& b, V& result) { result = Min(a, b); }
    static constexpr void Max(const V& a, const V& b, V& result) { result = Max(a, b); }
    static constexpr void Clamp(const V& value, const V& min, const V& max, V& result) {
        result = Clamp(value, min, max);
    }
    static constexpr void Lerp(const V& a, const V& b, float amount, V& result) {
        result = Lerp(a, b, amount);
    }
    static constexpr void SmoothStep(const V& a, const V& b, float amount, V& result) {
        result = SmoothStep(a, b, amount);
    }
    static constexpr void Barycentric(const V& a, const V& b, const V& c, float amount1, float amount2,
                                      V& result) {
        result = Barycentric(a, b, c, amount1, amount2);
    }
    static constexpr void CatmullRom(const V& a, const V& b, const V& c, const V& d, float amount,
                                     V& result) {
        result = CatmullRom(a, b, c, d, amount);
    }
    static constexpr void Hermite(const V& a, const V& tangent1, const V& b, const V& tangent2, float amount,
                                  V& result) {
        result = Hermite(a, tangent1, b, tangent2, amount);
    }
    // V:: is needed because the two-argument form lives in the derived vector. A vector that
    // declares its own Dot hides this one unless it adds a using declaration.
    static constexpr void Dot(const V& a, const V& b, float& result) { result = V::Dot(a, b); }
    static void Distance(const V& a, const V& b, float& result) { result = V::Distance(a, b); }
    static constexpr void DistanceSquared(const V& a, const V& b, float& result) {
        result = V::DistanceSquared(a, b);
    }
    static void Normalize(const V& v, V& result) { result = V::Normalize(v); }

    // There are no fields to compare, so this is true for any pair. A vector's defaulted
    // operator== compares its bases too and would be deleted without it.
    friend constexpr bool operator==(const VectorFunctions&, const VectorFunctions&) = default;

protected:
    // Transforms `length` vectors from one array into another, in their order. Ranges that leave the arrays
    // are refused before anything is written.
    template <class By, class Transform>
    static void TransformRange(std::span<const V> sourceArray, std::int32_t sourceIndex, const By& by,
                               std::span<V> destinationArray, std::int32_t destinationIndex,
                               std::int32_t length, Transform transform) {
        // The sum is formed in 64 bits, as two large int32 values could overflow. With 10
        // elements, index 8 and length 3 need 11 and are refused.
        if (std::ssize(sourceArray) < std::int64_t{sourceIndex} + length)
            throw std::invalid_argument("Source array length is lesser than sourceIndex + length");
        if (std::ssize(destinationArray) < std::int64_t{destinationIndex} + length)
            throw std::invalid_argument("Destination array length is lesser than destinationIndex + length");
        // Stands between the size checks and the sign checks: length 0 with index -1 returns
        // quietly, but with index 11 in an array of 10 it has already thrown.
        if (length <= 0) return;
        // The size check lets a negative index through: -1 with length 2 adds up to only 1.
        if (sourceIndex < 0) throw std::out_of_range("sourceIndex");
        if (destinationIndex < 0) throw std::out_of_range("destinationIndex");
        // Runs forwards. Equal starts in the same memory work, since an element is read before it
        // is replaced; a destination that begins further on would make later reads meet results
        // already written.
        for (std::int32_t i = 0; i < length; ++i)
            destinationArray[static_cast<std::size_t>(destinationIndex + i)] =
                transform(sourceArray[static_cast<std::size_t>(sourceIndex + i)], by);
    }
    template <class By, class Transform>
    static void TransformAll(std::span<const V> sourceArray, const By& by, std::span<V> destinationArray,
                             Transform transform) {
        // A longer destination is allowed, and its tail keeps its old values.
        if (destinationArray.size() < sourceArray.size())
            throw std::invalid_argument("Destination array length is lesser than source array length");
        std::ranges::transform(sourceArray, destinationArray.begin(),
                               [&](const V& vector) { return transform(vector, by); });
    }

private:
    template <class Function, class... Vectors>
    static constexpr V Each(Function function, const Vectors&... v) {
        // Counts components by size, so V may hold nothing but floats: 16 bytes / 4 gives 4 for
        // Vector4. Discarded branches are not compiled, which keeps v.Z away from a vector without
        // Z.
        constexpr std::size_t count = sizeof(V) / sizeof(float);
        if constexpr (count == 2) {
            // The pack expands inside the call: for a and b, `v.X...` gives function(a.X, b.X).
            return {function(v.X...), function(v.Y...)};
        } else if constexpr (count == 3) {
            return {function(v.X...), function(v.Y...), function(v.Z...)};
        } else {
            return {function(v.X...), function(v.Y...), function(v.Z...), function(v.W...)};
        }
    }
};

}  // namespace Varnis::Geometry
