#include "platform/fonts/Brush.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Fonts {
namespace {

using Varnis::Geometry::Vector2;

// How far a line may lie from the curve that it stands for, in 64ths of a pixel.
constexpr float Tolerance = 5;

Vector2 ToVector(const FT_Vector& point) {
    return {static_cast<float>(point.x), static_cast<float>(point.y)};
}

float Cross(const Vector2& left, const Vector2& right) {
    return left.X * right.Y - left.Y * right.X;
}

// Receives an outline from FreeType and turns it into corners.
struct Flattener {
    std::vector<Vector2>& corners;
    std::vector<std::size_t>& ends;

    void Add(const Vector2& corner) {
        if (corners.size() == (ends.empty() ? 0 : ends.back()) || corners.back() != corner)
            corners.push_back(corner);
    }
    // `bend` is how far the curve lies from a straight line.
    template <class Curve>
    void AddCurve(float bend, Curve curve) {
        const int lines = std::clamp(static_cast<int>(std::ceil(std::sqrt(bend / Tolerance))), 1, 32);
        for (int line = 1; line <= lines; ++line)
            Add(curve(static_cast<float>(line) / static_cast<float>(lines)));
    }

    static Flattener& Of(void* user) { return *static_cast<Flattener*>(user); }
    static int Move(const FT_Vector* to, void* user) {
        Flattener& self = Of(user);
        if (!self.corners.empty()) self.ends.push_back(self.corners.size());
        self.Add(ToVector(*to));
        return 0;
    }
    static int Line(const FT_Vector* to, void* user) {
        Of(user).Add(ToVector(*to));
        return 0;
    }
    static int Quadratic(const FT_Vector* control, const FT_Vector* to, void* user) {
        const Vector2 a = Of(user).corners.back(), b = ToVector(*control), c = ToVector(*to);
        Of(user).AddCurve((a - b * 2 + c).Length() / 4, [&](float t) {
            const float s = 1 - t;
            return a * (s * s) + b * (2 * s * t) + c * (t * t);
        });
        return 0;
    }
    static int Cubic(const FT_Vector* first, const FT_Vector* second, const FT_Vector* to, void* user) {
        const Vector2 a = Of(user).corners.back(), b = ToVector(*first), c = ToVector(*second),
                      d = ToVector(*to);
        const float bend = std::max((a - b * 2 + c).Length(), (b - c * 2 + d).Length()) * 0.75f;
        Of(user).AddCurve(bend, [&](float t) {
            const float s = 1 - t;
            return a * (s * s * s) + b * (3 * s * s * t) + c * (3 * s * t * t) + d * (t * t * t);
        });
        return 0;
    }
};

}  // namespace

FT_Outline& Brush::Grow(FT_Outline& outline, float radius) {
    radius_ = radius;
    side_ = FT_Outline_Get_Orientation(&outline) == FT_ORIENTATION_POSTSCRIPT ? -1.0f : 1.0f;
    points_.clear();
    contours_.clear();
    Flatten(outline);
    GoAround();
    // FreeType counts the points in a short.
    if (points_.size() > static_cast<std::size_t>(std::numeric_limits<short>::max())) return outline;
    tags_.assign(points_.size(), FT_CURVE_TAG_ON);
    result_ = {static_cast<short>(contours_.size()),
               static_cast<short>(points_.size()),
               points_.data(),
               tags_.data(),
               contours_.data(),
               0};
    return result_;
}

void Brush::Flatten(FT_Outline& outline) {
    static constexpr FT_Outline_Funcs functions{
        Flattener::Move, Flattener::Line, Flattener::Quadratic, Flattener::Cubic, 0, 0};
    corners_.clear();
    ends_.clear();
    Flattener flattener{corners_, ends_};
    FT_Outline_Decompose(&outline, &functions, &flattener);
    if (!corners_.empty()) ends_.push_back(corners_.size());
}

void Brush::GoAround() {
    std::size_t begin = 0;
    for (const std::size_t end : ends_) {
        std::size_t last = end;
        while (last > begin + 1 && corners_[last - 1] == corners_[begin]) --last;
        if (last - begin > 1) {
            Vector2 line = corners_[begin] - corners_[last - 1];
            for (std::size_t index = begin; index < last; ++index) {
                const Vector2 next = corners_[index + 1 < last ? index + 1 : begin] - corners_[index];
                Turn(corners_[index], line, next);
                line = next;
            }
            contours_.push_back(static_cast<short>(points_.size() - 1));
        }
        begin = end;
    }
}

// Adds the points that connect one line, moved outwards, with the next one.
void Brush::Turn(const Vector2& corner, const Vector2& line, const Vector2& next) {
    const float length = line.Length();
    const float nextLength = next.Length();
    const Vector2 from = Vector2(-line.Y, line.X) * (side_ / length);
    const Vector2 to = Vector2(-next.Y, next.X) * (side_ / nextLength);
    const float sine = Cross(from, to) * side_;
    const float cosine = Vector2::Dot(from, to);
    // At an inner corner, the two moved lines cross before they end.
    if (sine > 0 && 2 * radius_ * sine < (1 + cosine) * std::min(length, nextLength))
        return Add(corner + (from + to) * (radius_ / (1 + cosine)));
    Add(corner + from * radius_);
    if (sine > 0) {
        // If they are too short to cross, going over the corner itself only adds areas, and takes none out
        // again.
        Add(corner);
    } else {
        GoRound(corner, from, to);
    }
    Add(corner + to * radius_);
}

// Adds the points of an arc between its two ends, by halving it.
void Brush::GoRound(const Vector2& corner, const Vector2& from, const Vector2& to) {
    const float cosine = Vector2::Dot(from, to);
    if (radius_ * (1 - std::sqrt(std::max(0.0f, (1 + cosine) / 2))) < Tolerance) return;
    Vector2 middle = from + to;
    // The line turns back on itself: the middle of the arc lies straight ahead.
    if (cosine < -0.999f) middle = Vector2(from.Y, -from.X) * side_;
    middle = Vector2::Normalize(middle);
    GoRound(corner, from, middle);
    Add(corner + middle * radius_);
    GoRound(corner, middle, to);
}

void Brush::Add(const Vector2& point) {
    points_.push_back({std::lround(point.X), std::lround(point.Y)});
}

}  // namespace Fonts
