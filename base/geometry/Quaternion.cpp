/*
 * Builds rotations from an axis, from three angles or from a matrix, blends between two of them,
 * and turns them back into matrices or text. The trigonometric work runs on half angles, since a
 * quaternion acts on a vector from both sides. The matrix code relies on the element layout of
 * Matrix::CreateFromQuaternion.
 */
#include "base/geometry/Quaternion.h"

#include "base/geometry/Matrix.h"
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

}  // namespace

Quaternion Quaternion::Lerp(const Quaternion& a, const Quaternion& b, float amount) {
    const float rest = 1 - amount;
    // q and -q are the same rotation, so a negative dot product means that -b is nearer to a. The
    // blend cuts across the arc and comes out short, about 0.71 halfway at a dot of 0, hence the
    // Normalize.
    return Normalize(Dot(a, b) >= 0 ? a * rest + b * amount : a * rest - b * amount);
}

Quaternion Quaternion::Slerp(const Quaternion& a, const Quaternion& b, float amount) {
    float dot = Dot(a, b);
    const bool isOtherWay = dot < 0;
    if (isOtherWay) dot = -dot;
    float ofA = 1 - amount;
    float ofB = amount;
    // For nearly equal rotations, the sines would be lost in the rounding.
    if (!(dot > 0.999999f)) {
        // Here dot is at most 0.999999, so the sine is not 0. The weights follow the arc: a dot of
        // 0.5 gives an angle of 1.047, and halfway both weights are 0.5 / 0.866 = 0.577. Both
        // inputs must have length 1, as nothing normalises the result.
        const auto angle = static_cast<float>(Trigonometry::Acos(dot));
        const auto scale = static_cast<float>(1 / Trigonometry::Sin(angle));
        ofA = Sin((1 - amount) * angle) * scale;
        ofB = Sin(amount * angle) * scale;
    }
    return a * ofA + b * (isOtherWay ? -ofB : ofB);
}

Quaternion Quaternion::CreateFromAxisAngle(const Vector3& axis, float angle) {
    const float half = angle * 0.5f;
    // A quarter turn about +Z gives (0, 0, 0.707, 0.707).
    return {axis * Sin(half), Cos(half)};
}

Quaternion Quaternion::CreateFromYawPitchRoll(float yaw, float pitch, float roll) {
    const float sy = Sin(yaw * 0.5f), cy = Cos(yaw * 0.5f);
    const float sp = Sin(pitch * 0.5f), cp = Cos(pitch * 0.5f);
    const float sr = Sin(roll * 0.5f), cr = Cos(roll * 0.5f);
    // The product yaw * pitch * roll written out, with the terms that are 0 left out.
    return {cy * sp * cr + sy * cp * sr, sy * cp * cr - cy * sp * sr, cy * cp * sr - sy * sp * cr,
            cy * cp * cr + sy * sp * sr};
}

Quaternion Quaternion::CreateFromRotationMatrix(const Matrix& m) {
    // For a rotation the diagonal sum is 4 * W * W - 1, so s is twice W, and differences such as
    // M23 - M32 are 4 * W * X. A sum above 0 keeps s above 1, well away from a division by 0.
    if (m.M11 + m.M22 + m.M33 > 0) {
        const float s = std::sqrt(m.M11 + m.M22 + m.M33 + 1);
        const float h = 0.5f / s;
        return {(m.M23 - m.M32) * h, (m.M31 - m.M13) * h, (m.M12 - m.M21) * h, s / 2};
    }
    // W is small here, so the largest diagonal element picks the component to divide by. A half
    // turn about X has the diagonal 1, -1, -1: s is 2 and the result is (1, 0, 0, 0).
    if (m.M11 >= m.M22 && m.M11 >= m.M33) {
        const float s = std::sqrt(m.M11 + 1 - m.M22 - m.M33);
        const float h = 0.5f / s;
        return {s / 2, (m.M12 + m.M21) * h, (m.M13 + m.M31) * h, (m.M23 - m.M32) * h};
    }
    if (m.M22 > m.M33) {
        const float s = std::sqrt(m.M22 + 1 - m.M11 - m.M33);
        const float h = 0.5f / s;
        return {(m.M21 + m.M12) * h, s / 2, (m.M32 + m.M23) * h, (m.M31 - m.M13) * h};
    }
    const float s = std::sqrt(m.M33 + 1 - m.M11 - m.M22);
    const float h = 0.5f / s;
    return {(m.M31 + m.M13) * h, (m.M32 + m.M23) * h, s / 2, (m.M12 - m.M21) * h};
}

void Quaternion::ToMatrix(const Quaternion& q, Matrix& result) {
    // Transposing a rotation matrix inverts it, which is what reverses the turn.
    result = Matrix::Transpose(Matrix::CreateFromQuaternion(q));
}
Matrix Quaternion::ToMatrix() const {
    return Matrix::Transpose(Matrix::CreateFromQuaternion(*this));
}

std::string Quaternion::ToString() const {
    return "{X:" + ToText(X) + " Y:" + ToText(Y) + " Z:" + ToText(Z) + " W:" + ToText(W) + "}";
}
std::string Quaternion::DebugDisplayString() const {
    // The test is exact: (0, 0, 0, -1) also means no rotation but is printed as numbers.
    if (*this == Identity) return "Identity";
    return ToText(X) + " " + ToText(Y) + " " + ToText(Z) + " " + ToText(W);
}
std::int32_t Quaternion::GetHashCode() const noexcept {
    // The sum does not depend on order, so quaternions with the same components in other places
    // share a hash.
    return FloatHash(X) + FloatHash(Y) + FloatHash(Z) + FloatHash(W);
}

}  // namespace Varnis::Geometry
