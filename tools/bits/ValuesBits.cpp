#include <memory>

#include "base/geometry/Matrix.h"
#include "base/geometry/Plane.h"
#include "base/geometry/curves/Curve.h"
#include "tools/bits/Bits.h"

namespace Varnis {

using namespace Geometry;

namespace {

void Scalars(Bits& bits) {
    bits.Add("MathHelper.Min", MathHelper::Min<float>);
    bits.Add("MathHelper.Max", MathHelper::Max<float>);
    bits.Add("MathHelper.Clamp", MathHelper::Clamp<float>);
    bits.Add("MathHelper.Distance", MathHelper::Distance);
    bits.Add("MathHelper.Lerp", MathHelper::Lerp);
    bits.Add("MathHelper.Barycentric", MathHelper::Barycentric);
    bits.Add("MathHelper.CatmullRom", MathHelper::CatmullRom);
    bits.Add("MathHelper.Hermite", MathHelper::Hermite);
    bits.Add("MathHelper.SmoothStep", MathHelper::SmoothStep);
    bits.Add("MathHelper.ToDegrees", MathHelper::ToDegrees);
    bits.Add("MathHelper.ToRadians", MathHelper::ToRadians);
    bits.Add("MathHelper.WrapAngle", MathHelper::WrapAngle);
    bits.Add("Curve.Evaluate", [](std::array<float, 8> numbers, float position, std::int32_t loop) {
        Curve curve;
        curve.PreLoop = curve.PostLoop = static_cast<CurveLoopType>(loop % 5);
        for (const std::size_t i : {0u, 4u})
            curve.Keys.Add(
                std::make_shared<CurveKey>(numbers[i], numbers[i + 1], numbers[i + 2], numbers[i + 3]));
        return curve.Evaluate(position);
    });
    bits.Add("Curve.ComputeTangents", [](std::array<float, 6> numbers, std::int32_t in, std::int32_t out) {
        Curve curve;
        for (const std::size_t i : {0u, 2u, 4u})
            curve.Keys.Add(std::make_shared<CurveKey>(numbers[i], numbers[i + 1]));
        curve.ComputeTangents(static_cast<CurveTangent>(in), static_cast<CurveTangent>(out));
        return Vector2(curve.Keys[1]->TangentIn, curve.Keys[1]->TangentOut);
    });
}

template <class V>
void Vectors(Bits& bits, const std::string& name) {
    bits.Add(name + ".Arithmetic",
             [](V a, V b, float scale) { return (a + b) * scale - a * b / scale + a / b; });
    bits.Add(name + ".Negate", [](V v) { return -v; });
    bits.Add(name + ".Min", [](V a, V b) { return V::Min(a, b); });
    bits.Add(name + ".Max", [](V a, V b) { return V::Max(a, b); });
    bits.Add(name + ".Dot", [](V a, V b) { return V::Dot(a, b); });
    bits.Add(name + ".Length", [](V v) { return v.Length(); });
    bits.Add(name + ".DistanceSquared", [](V a, V b) { return V::DistanceSquared(a, b); });
    bits.Add(name + ".Distance", [](V a, V b) { return V::Distance(a, b); });
    bits.Add(name + ".Normalize", [](V v) { return V::Normalize(v); });
    bits.Add(name + ".Clamp", [](V value, V min, V max) { return V::Clamp(value, min, max); });
    bits.Add(name + ".Lerp", [](V a, V b, float amount) { return V::Lerp(a, b, amount); });
    bits.Add(name + ".SmoothStep", [](V a, V b, float amount) { return V::SmoothStep(a, b, amount); });
    bits.Add(name + ".Barycentric", [](V a, V b, V c, float amount1, float amount2) {
        return V::Barycentric(a, b, c, amount1, amount2);
    });
    bits.Add(name + ".CatmullRom",
             [](V a, V b, V c, V d, float amount) { return V::CatmullRom(a, b, c, d, amount); });
    bits.Add(name + ".Hermite",
             [](V a, V s, V b, V t, float amount) { return V::Hermite(a, s, b, t, amount); });
    bits.Add(name + ".Transform", [](V v, Matrix matrix) { return V::Transform(v, matrix); });
    bits.Add(name + ".GetHashCode", [](V v) { return v.GetHashCode(); });
    if constexpr (sizeof(V) < sizeof(Vector4)) {
        bits.Add(name + ".TransformNormal", [](V v, Matrix matrix) { return V::TransformNormal(v, matrix); });
        bits.Add(name + ".Rotate", [](V v, Quaternion rotation) { return V::Transform(v, rotation); });
        bits.Add(name + ".Reflect", [](V v, V normal) { return V::Reflect(v, normal); });
    }
}

void Rotations(Bits& bits) {
    bits.Add("Quaternion.Arithmetic",
             [](Quaternion a, Quaternion b, float scale) { return (a + b) * scale - -a; });
    bits.Add("Quaternion.Dot", [](Quaternion a, Quaternion b) { return Quaternion::Dot(a, b); });
    bits.Add("Quaternion.Length", [](Quaternion q) { return q.Length(); });
    bits.Add("Quaternion.Conjugate", [](Quaternion q) { return Quaternion::Conjugate(q); });
    bits.Add("Quaternion.Inverse", [](Quaternion q) { return Quaternion::Inverse(q); });
    bits.Add("Quaternion.ToMatrix", [](Quaternion q) { return q.ToMatrix(); });
    bits.Add("Quaternion.Multiply", [](Quaternion a, Quaternion b) { return a * b; });
    bits.Add("Quaternion.Divide", [](Quaternion a, Quaternion b) { return a / b; });
    bits.Add("Quaternion.Normalize", [](Quaternion q) { return Quaternion::Normalize(q); });
    bits.Add("Quaternion.Lerp",
             [](Quaternion a, Quaternion b, float t) { return Quaternion::Lerp(a, b, t); });
    bits.Add("Quaternion.Slerp", [](Quaternion a, Quaternion b, float t) {
        return Quaternion::Slerp(Quaternion::Normalize(a), Quaternion::Normalize(b), t);
    });
    bits.Add("Quaternion.CreateFromAxisAngle",
             [](Vector3 axis, float angle) { return Quaternion::CreateFromAxisAngle(axis, angle); });
    bits.Add("Quaternion.CreateFromYawPitchRoll", [](float yaw, float pitch, float roll) {
        return Quaternion::CreateFromYawPitchRoll(yaw, pitch, roll);
    });
    bits.Add("Quaternion.CreateFromRotationMatrix",
             [](Matrix matrix) { return Quaternion::CreateFromRotationMatrix(matrix); });
}

void Matrices(Bits& bits) {
    bits.Add("Matrix.Arithmetic",
             [](Matrix a, Matrix b, float scale) { return (a + b) * scale - a / b - -a / scale; });
    bits.Add("Matrix.Lerp", [](Matrix a, Matrix b, float amount) { return Matrix::Lerp(a, b, amount); });
    bits.Add("Matrix.Multiply", [](Matrix a, Matrix b) { return a * b; });
    bits.Add("Matrix.Invert", [](Matrix m) { return Matrix::Invert(m); });
    bits.Add("Matrix.Determinant", [](Matrix m) { return m.Determinant(); });
    bits.Add("Matrix.Decompose", [](Matrix m, Vector3& scale, Quaternion& rotation, Vector3& translation) {
        return static_cast<std::int32_t>(m.Decompose(scale, rotation, translation));
    });
    bits.Add("Matrix.CreateFromAxisAngle",
             [](Vector3 axis, float angle) { return Matrix::CreateFromAxisAngle(axis, angle); });
    bits.Add("Matrix.CreateRotations", [](float x, float y, float z) {
        return Matrix::CreateRotationX(x) * Matrix::CreateRotationY(y) * Matrix::CreateRotationZ(z);
    });
    bits.Add("Matrix.CreateFromYawPitchRoll", [](float yaw, float pitch, float roll) {
        return Matrix::CreateFromYawPitchRoll(yaw, pitch, roll);
    });
    bits.Add("Matrix.CreateWorld", [](Vector3 position, Vector3 forward, Vector3 up) {
        return Matrix::CreateWorld(position, forward, up);
    });
    bits.Add("Matrix.CreateLookAt", [](Vector3 position, Vector3 target, Vector3 up) {
        return Matrix::CreateLookAt(position, target, up);
    });
    bits.Add("Matrix.CreateBillboard", [](Vector3 object, Vector3 camera, Vector3 up, Vector3 forward) {
        return Matrix::CreateBillboard(object, camera, up, forward);
    });
    bits.Add("Matrix.CreateConstrainedBillboard",
             [](Vector3 object, Vector3 camera, Vector3 axis, Vector3 forward) {
                 return Matrix::CreateConstrainedBillboard(object, camera, axis, forward, Vector3::Forward);
             });
    bits.Add("Matrix.CreatePerspectiveFieldOfView", [](float field, float aspect, float near) {
        const float angle = MathHelper::Clamp(field, 0.1f, 3.0f);
        const float distance = MathHelper::Clamp(near, 0.1f, 1e6f);
        return Matrix::CreatePerspectiveFieldOfView(angle, aspect, distance, distance * 3);
    });
    bits.Add("Matrix.CreatePerspectiveOffCenter",
             [](float left, float right, float bottom, float top, float near) {
                 const float distance = MathHelper::Clamp(near, 0.1f, 1e6f);
                 return Matrix::CreatePerspectiveOffCenter(left, right, bottom, top, distance, distance * 3);
             });
    bits.Add("Matrix.CreateOrthographic", Matrix::CreateOrthographic);
    bits.Add("Matrix.CreateOrthographicOffCenter",
             [](float left, float right, float bottom, float top, float near, float far) {
                 return Matrix::CreateOrthographicOffCenter(left, right, bottom, top, near, far);
             });
    bits.Add("Matrix.CreateShadow",
             [](Vector3 light, Vector4 plane) { return Matrix::CreateShadow(light, Plane(plane)); });
    bits.Add("Matrix.CreateReflection", [](Vector4 plane) { return Matrix::CreateReflection(Plane(plane)); });
}

}  // namespace

void ValuesBits(Bits& bits) {
    Scalars(bits);
    Vectors<Vector2>(bits, "Vector2");
    Vectors<Vector3>(bits, "Vector3");
    Vectors<Vector4>(bits, "Vector4");
    bits.Add("Vector3.Cross", [](Vector3 a, Vector3 b) { return Vector3::Cross(a, b); });
    Rotations(bits);
    Matrices(bits);
}

}  // namespace Varnis
