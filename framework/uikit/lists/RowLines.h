#pragma once

#include <vector>

namespace Kui {

// The places of a list's lines, one after another with gaps between them. Most lines have the size that was
// expected; some get another one when they come into view.
class RowLines {
public:
    void Clear(float gap);
    // Lines that exist keep their sizes; new ones get `size`.
    void Resize(int count, float size);

    int Count() const noexcept { return static_cast<int>(ends_.size()); }
    // `line` may also be the one after the last.
    double Start(int line) const noexcept { return line > 0 ? ends_[line - 1] : 0; }
    float Size(int line) const noexcept { return static_cast<float>(ends_[line] - Start(line)) - gap_; }
    // The length of all lines, without the gap after the last one.
    float Length() const noexcept { return LengthOf(Count()); }
    // The length of the first `count` lines, without the gap after them.
    float LengthOf(int count) const noexcept {
        return count > 0 ? static_cast<float>(ends_[count - 1]) - gap_ : 0;
    }
    // The line at this place; the gap after a line counts as part of it. For a place outside, the nearest
    // line. -1 if there are no lines.
    int At(double place) const noexcept;

    // Returns by how much the line has grown.
    float SetSize(int line, float size);

private:
    float gap_ = 0;
    // Where each line ends, including the gap after it.
    std::vector<double> ends_;
};

}  // namespace Kui
