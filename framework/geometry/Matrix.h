#pragma once

#include "framework/geometry/Vector4.h"

namespace Varnis::Geometry {

// A transform of 4 x 4 floats, row by row in memory. It acts on row vectors: a point p becomes p x M, the
// translation stands in the fourth row, and in A x B the transform A acts first.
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

    friend constexpr bool operator==(const Matrix&, const Matrix&) = default;
};

inline constexpr Matrix Matrix::Identity{Vector4::UnitX, Vector4::UnitY, Vector4::UnitZ, Vector4::UnitW};

}  // namespace Varnis::Geometry
