#include "app/screens/story/StoryPath.h"

#include <algorithm>
#include <cmath>

namespace Quen {

using Kui::Vector2;

const Vector2& StoryPath::Corner(int index) const {
    return corners_[static_cast<std::size_t>(std::clamp(index, 0, static_cast<int>(corners_.size()) - 1))];
}

// A Catmull-Rom spline.
Vector2 StoryPath::At(float place) const {
    if (corners_.empty()) return {};
    const float last = static_cast<float>(corners_.size() - 1);
    const float inside = std::clamp(place, 0.0f, last), first = std::floor(inside), t = inside - first;
    const int corner = static_cast<int>(first);
    const Vector2 &a = Corner(corner - 1), &b = Corner(corner), &c = Corner(corner + 1),
                  &d = Corner(corner + 2);
    return b + ((c - a) + ((a * 2 - b * 5 + c * 4 - d) + (b * 3 - a - c * 3 + d) * t) * t) * (t / 2);
}

float StoryPath::Length(float from, float to) const {
    constexpr float kStepsPerCorner = 16;
    const int steps = static_cast<int>(std::ceil(std::abs(to - from) * kStepsPerCorner));
    float length = 0;
    Vector2 last = At(from);
    for (int i = 1; i <= steps; ++i) {
        const Vector2 next = At(from + (to - from) * static_cast<float>(i) / static_cast<float>(steps));
        length += Vector2::Distance(last, next);
        last = next;
    }
    return length;
}

}  // namespace Quen
