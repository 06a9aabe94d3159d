/*
 * Holds the functions that Point2D and TPoint2D share. Each casts to the real point and binds its
 * two coordinates by position, so their names do not matter.
 */
#include "framework/gui/gemo/Points.h"

#include <cmath>
#include <utility>

namespace Varnis::GUI::Gemo {

template <class Point>
float PointFunctions<Point>::Distance(const Point& p1, const Point& p2) {
    const auto& [x1, y1] = p1;
    const auto& [x2, y2] = p2;
    // In double, because the square of a large float such as 1e30 would overflow to infinity.
    const double dx = static_cast<double>(x1) - x2;
    const double dy = static_cast<double>(y1) - y2;
    return static_cast<float>(std::sqrt(dx * dx + dy * dy));
}

template <class Point>
void PointFunctions<Point>::swap() {
    auto& [x, y] = static_cast<Point&>(*this);
    std::swap(x, y);
}

template <class Point>
void PointFunctions<Point>::flip() {
    auto& [x, y] = static_cast<Point&>(*this);
    x = -x;
    y = -y;
}

// The bodies are visible only here, so another point type needs its own line.
template struct PointFunctions<Point2D>;
template struct PointFunctions<TPoint2D>;

}  // namespace Varnis::GUI::Gemo
