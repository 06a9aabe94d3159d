#include "framework/uikit/lists/RowLines.h"

#include <algorithm>
#include <cmath>

namespace Kui {

void RowLines::Clear(float gap) {
    gap_ = gap;
    ends_.clear();
}

void RowLines::Resize(int count, float size) {
    if (count < Count()) return ends_.resize(count);
    while (Count() < count) ends_.push_back(Start(Count()) + size + gap_);
}

int RowLines::At(double place) const noexcept {
    const auto found = std::ranges::upper_bound(ends_, place);
    return std::min(static_cast<int>(found - ends_.begin()), Count() - 1);
}

float RowLines::SetSize(int line, float size) {
    const float more = size - Size(line);
    // Sums of many sizes are not exact, so small differences do not count.
    if (std::abs(more) < 0.01f) return 0;
    for (std::size_t i = line; i < ends_.size(); ++i) ends_[i] += more;
    return more;
}

}  // namespace Kui
