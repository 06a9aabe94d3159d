/*
 * Holds the array transforms, texts and hashes of the vector types. An array transform picks Move
 * or Turn and hands it to a loop of VectorFunctions, which checks the sizes and calls the lambda
 * once per element. The lambda in turn calls the static single-vector function of the element's
 * own type, so array and single results come from the same arithmetic.
 */
#include "base/geometry/Matrix.h"
#include "base/geometry/Point.h"
#include "base/geometry/numbers/FloatHash.h"
#include "base/geometry/numbers/FloatText.h"
#include "base/geometry/numbers/Numbers.h"

namespace Varnis::Geometry {

namespace {

// decltype(vector) is a const reference, so remove_cvref_t is needed before `::Transform` can be
// named. `by` stays generic, so one lambda serves both Matrix and Quaternion through overload
// resolution.
constexpr auto Move = [](const auto& vector, const auto& by) {
    return std::remove_cvref_t<decltype(vector)>::Transform(vector, by);
};
// Takes a Matrix only, since the TransformNormal functions here have no form for a Quaternion.
constexpr auto Turn = [](const auto& vector, const Matrix& by) {
    return std::remove_cvref_t<decltype(vector)>::TransformNormal(vector, by);
};

}  // namespace

// ---- Vector2

void Vector2::Transform(std::span<const Vector2> sourceArray, std::int32_t sourceIndex, const Matrix& matrix,
                        std::span<Vector2> destinationArray, std::int32_t destinationIndex,
                        std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, matrix, destinationArray, destinationIndex, length, Move);
}
void Vector2::Transform(std::span<const Vector2> sourceArray, std::int32_t sourceIndex,
                        const Quaternion& rotation, std::span<Vector2> destinationArray,
                        std::int32_t destinationIndex, std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, rotation, destinationArray, destinationIndex, length, Move);
}
void Vector2::TransformNormal(std::span<const Vector2> sourceArray, std::int32_t sourceIndex,
                              const Matrix& matrix, std::span<Vector2> destinationArray,
                              std::int32_t destinationIndex, std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, matrix, destinationArray, destinationIndex, length, Turn);
}
void Vector2::Transform(std::span<const Vector2> sourceArray, const Matrix& matrix,
                        std::span<Vector2> destinationArray) {
    // Goes through the range form with both indices 0, so a destination that is too short is
    // reported with the range form's message. An empty source does nothing.
    Transform(sourceArray, 0, matrix, destinationArray, 0, static_cast<std::int32_t>(sourceArray.size()));
}
void Vector2::Transform(std::span<const Vector2> sourceArray, const Quaternion& rotation,
                        std::span<Vector2> destinationArray) {
    Transform(sourceArray, 0, rotation, destinationArray, 0, static_cast<std::int32_t>(sourceArray.size()));
}
void Vector2::TransformNormal(std::span<const Vector2> sourceArray, const Matrix& matrix,
                              std::span<Vector2> destinationArray) {
    TransformAll(sourceArray, matrix, destinationArray, Turn);
}

Point Vector2::ToPoint() const noexcept {
    // TruncateTo decides what becomes of a fraction or of a value outside int32.
    return {TruncateTo<std::int32_t>(X), TruncateTo<std::int32_t>(Y)};
}
std::string Vector2::ToString() const {
    return "{X:" + ToText(X) + " Y:" + ToText(Y) + "}";
}
std::string Vector2::DebugDisplayString() const {
    // Two spaces part the numbers, without the names and braces of ToString.
    return ToText(X) + "  " + ToText(Y);
}
std::int32_t Vector2::GetHashCode() const noexcept {
    // Addition ignores order, so (1, 2) and (2, 1) share a hash. A hash may collide like this, as
    // long as equal vectors agree.
    return FloatHash(X) + FloatHash(Y);
}

// ---- Vector3

void Vector3::Transform(std::span<const Vector3> sourceArray, std::int32_t sourceIndex, const Matrix& matrix,
                        std::span<Vector3> destinationArray, std::int32_t destinationIndex,
                        std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, matrix, destinationArray, destinationIndex, length, Move);
}
void Vector3::Transform(std::span<const Vector3> sourceArray, std::int32_t sourceIndex,
                        const Quaternion& rotation, std::span<Vector3> destinationArray,
                        std::int32_t destinationIndex, std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, rotation, destinationArray, destinationIndex, length, Move);
}
void Vector3::TransformNormal(std::span<const Vector3> sourceArray, std::int32_t sourceIndex,
                              const Matrix& matrix, std::span<Vector3> destinationArray,
                              std::int32_t destinationIndex, std::int32_t length) {
    TransformRange(sourceArray, sourceIndex, matrix, destinationArray, destinationIndex, length, Turn);
}
void Vector3::Transform(std::span<const Vector3> sourceArray, const Matrix& matrix,
                        std::span<Vector3> destinationArray) {
    // The whole-array forms of Vector3 use the simple loop, where Vector2 sends its Transform
    // forms through the range loop. The elements are handled alike; the exception text differs.
    TransformAll(sourceArray, matrix, destinationArray, Move);
}
void Vector3::Transform(std::span<const Vector3> sourceArray, const Quaternion& rotation,
                        std::span<Vector3> destinationArray) {
    TransformAll(sourceArray, rotation, destinationArray, Move);
}
void Vector3::TransformNormal(std::span<const Vector3> sourceArray, const Matrix& matrix,
                              std::span<Vector3> destinationArray) {
    TransformAll(sourceArray, matrix, destinationArray, Turn);
}

std::string Vector3::ToString() const {
    return "{X:" + ToText(X) + " Y:" + ToText(Y) + " Z:" + ToText(Z) + "}";
}
std::string Vector3::DebugDisplayString() const {
    return ToText(X) + "  " + ToText(Y) + "  " + ToText(Z);
}
std::int32_t Vector3::GetHashCode() const noexcept {
    // Unlike Vector2, this starts from the sum of the floats themselves: (1, 2, 3) and (3, 2, 1)
    // both add up to 6.
    return TruncateTo<std::int32_t>(X + Y + Z);
}

// ---- Vector4

std::string Vector4::ToString() const {
    return "{X:" + ToText(X) + " Y:" + ToText(Y) + " Z:" + ToText(Z) + " W:" + ToText(W) + "}";
}
std::string Vector4::DebugDisplayString() const {
    return ToText(X) + "  " + ToText(Y) + "  " + ToText(Z) + "  " + ToText(W);
}
std::int32_t Vector4::GetHashCode() const noexcept {
    // W counts as well, so (1, 2, 3, 0) and (1, 2, 0, 3) collide. With W = 0 the sum is that of
    // the Vector3 with the same X, Y and Z.
    return TruncateTo<std::int32_t>(X + Y + Z + W);
}

}  // namespace Varnis::Geometry
