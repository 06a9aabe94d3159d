/*
 * Fills rows from left to right and stacks new ones below the last; room once taken is never given
 * back.
 */
#include "platform/fonts/AtlasRows.h"

#include <algorithm>

namespace Fonts {

std::optional<Varnis::Geometry::Point> AtlasRows::Take(int width, int height) {
    const auto fits = [&](const Row& row) {
        // Keeps low pictures out of high rows: one of height 20 accepts rows of 20 to 29, since 20
        // + 5 + 4 = 29.
        const bool wastesLittle = row.Height <= height + height / 4 + 4;
        return row.Height >= height && wastesLittle && row.Used + width <= width_;
    };
    auto row = std::find_if(rows_.begin(), rows_.end(), fits);
    if (row == rows_.end()) {
        const int top = rows_.empty() ? 0 : rows_.back().Top + rows_.back().Height;
        if (top + height > height_ || width > width_) return std::nullopt;
        // A little higher than this picture, so that its neighbours fit too.
        row = rows_.insert(row, {top, std::min((height + 3) / 4 * 4, height_ - top), 0});
    }
    const Varnis::Geometry::Point corner{row->Used, row->Top};
    row->Used += width;
    return corner;
}

}  // namespace Fonts
