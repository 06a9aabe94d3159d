#pragma once

// Sines, tangents and their inverses, in radians. All code calls these instead of the standard functions: a
// compiler that sees a standard function with a constant argument works out the result by itself, and its
// last bit may differ from what the same program computes elsewhere.
namespace Varnis::Trigonometry {

double Sin(double angle) noexcept;
double Cos(double angle) noexcept;
double Tan(double angle) noexcept;

// From 0 to pi; NaN outside [-1, 1].
double Acos(double cosine) noexcept;
// The direction of (x, y), from -pi to pi.
double Atan2(double y, double x) noexcept;

}  // namespace Varnis::Trigonometry
