#pragma once

#include <optional>
#include <vector>

#include "base/geometry/Point.h"

namespace Fonts {

// Divides a large picture among small ones: those of about the same height stand side by side in a row.
class AtlasRows {
public:
    AtlasRows(int width, int height) : width_(width), height_(height) {}

    // Reserves room for a picture, in pixels, and returns its top left corner. Null when it does not fit.
    std::optional<Varnis::Geometry::Point> Take(int width, int height);

private:
    struct Row {
        int Top;
        int Height;
        int Used;
    };

    int width_;
    int height_;
    std::vector<Row> rows_;
};

}  // namespace Fonts
