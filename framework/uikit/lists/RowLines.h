#pragma once

#include <vector>

namespace Kui {

// Where the lines of a list begin, one after another with gaps between them. Most have the size that was
// expected of them; some get another one when they are seen.
class RowLines {
public:
    void Clear(float gap);
    // Those that are there keep their sizes.
    void Resize(int count, float size);

    int Count() const noexcept { return static_cast<int>(ends_.size()); }
    // Also for the line after the last one.
    double Start(int line) const noexcept { return line > 0 ? ends_[line - 1] : 0; }
    float Size(int line) const noexcept { return static_cast<float>(ends_[line] - Start(line)) - gap_; }
    // Without the gap after the last one.
    float Length() const noexcept { return LengthOf(Count()); }
    // Of the first ones.
    float LengthOf(int count) const noexcept {
        return count > 0 ? static_cast<float>(ends_[count - 1]) - gap_ : 0;
    }
    // The line that lies there, or the gap after it lies there. The nearest one for a place outside; -1 when
    // there is none.
    int At(double place) const noexcept;

    // Returns how much longer it is now.
    float SetSize(int line, float size);

private:
    float gap_ = 0;
    // With the gap after each.
    std::vector<double> ends_;
};

}  // namespace Kui
