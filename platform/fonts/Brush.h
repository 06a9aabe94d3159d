#pragma once

#include <ft2build.h>
#include FT_OUTLINE_H

#include <vector>

#include "base/geometry/Vector2.h"

namespace Fonts {

// Makes outlines thicker, as if a round brush went around them. FreeType can do that too, but takes four
// times as long, which shows when a window full of Chinese opens.
class Brush {
public:
    // The outline with everything that is closer to it than `radius`, which counts in the units of its
    // points. The result holds until the next call. An outline that becomes too complicated is returned as it
    // is.
    FT_Outline& Grow(FT_Outline& outline, float radius);

private:
    using Vector2 = Varnis::Geometry::Vector2;

    void Flatten(FT_Outline& outline);
    void GoAround();
    void Turn(const Vector2& corner, const Vector2& line, const Vector2& next);
    void GoRound(const Vector2& corner, const Vector2& from, const Vector2& to);
    void Add(const Vector2& point);

    float radius_ = 0;
    // 1 if the area that an outline encloses lies to the right of its lines, otherwise -1.
    float side_ = 1;
    // The corners of all contours, whose curves have become short lines, and the index behind the last corner
    // of each contour.
    std::vector<Vector2> corners_;
    std::vector<std::size_t> ends_;

    std::vector<FT_Vector> points_;
    std::vector<char> tags_;
    std::vector<short> contours_;
    FT_Outline result_{};
};

}  // namespace Fonts
