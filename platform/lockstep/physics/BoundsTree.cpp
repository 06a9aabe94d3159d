/*
 * Builds a binary tree of boxes in one flat array, each parent ahead of its children. Build splits
 * a list of box numbers again and again until each part holds one box. Refit keeps that layout and
 * only renews the boxes, so it needs the same boxes under the same numbers as the last Build.
 */
#include "platform/lockstep/physics/BoundsTree.h"

#include <algorithm>
#include <numeric>

namespace Lockstep {

void BoundsTree::Build(const std::vector<Bounds>& boxes) {
    nodes_.clear();
    order_.resize(boxes.size());
    std::iota(order_.begin(), order_.end(), 0);
    if (!boxes.empty()) Split(boxes, 0, static_cast<int>(boxes.size()));
}

void BoundsTree::Split(const std::vector<Bounds>& boxes, int begin, int end) {
    // An index, not a reference, because the calls below add nodes and can move the array.
    const std::size_t place = nodes_.size();
    Bounds all = boxes[order_[begin]];
    for (int i = begin + 1; i < end; ++i) all.Add(boxes[order_[i]]);
    nodes_.push_back({all, 0, end - begin == 1 ? order_[begin] : -1});
    if (end - begin > 1) {
        const int second = Divide(boxes, begin, end, all);
        Split(boxes, begin, second);
        Split(boxes, second, end);
    }
    // Only now is the number of nodes below this one known. Three boxes, split into one and two,
    // give five nodes whose End values are 5, 2, 5, 4 and 5.
    nodes_[place].End = static_cast<std::int32_t>(nodes_.size());
}

int BoundsTree::Divide(const std::vector<Bounds>& boxes, int begin, int end, const Bounds& all) {
    const auto lengthOf = [](const Bounds& box, int axis) {
        // The difference of two 32-bit numbers can need 33 bits.
        return std::int64_t{box.Max[axis]} - box.Min[axis];
    };
    int longest = 0;
    for (int axis = 1; axis < 3; ++axis)
        if (lengthOf(all, axis) > lengthOf(all, longest)) longest = axis;
    // Large boxes, such as the ground, get a part of their own. Otherwise every search would meet them on
    // each level.
    const auto first = order_.begin() + begin, last = order_.begin() + end;
    const auto small = std::partition(
        first, last, [&](int item) { return lengthOf(boxes[item], longest) > lengthOf(all, longest) / 2; });
    if (small != first && small != last) return static_cast<int>(small - order_.begin());
    // Otherwise half of the boxes on each side.
    const auto middle = first + (end - begin) / 2;
    // The sum of both edges is twice the centre, which orders the boxes just as well without a
    // division. With two or more boxes neither half is empty, so Split comes to an end.
    std::nth_element(first, middle, last, [&](int a, int b) {
        const auto place = [&](int item) {
            return std::int64_t{boxes[item].Min[longest]} + boxes[item].Max[longest];
        };
        return place(a) < place(b);
    });
    return static_cast<int>(middle - order_.begin());
}

void BoundsTree::Refit(const std::vector<Bounds>& boxes) noexcept {
    // From back to front, so that both children are renewed before their parent.
    for (auto node = nodes_.rbegin(); node != nodes_.rend(); ++node) {
        if (node->Item >= 0) {
            node->Box = boxes[node->Item];
            continue;
        }
        // In a reverse iterator, -1 is the next node of the array: the first child. Its End is the
        // index of the second.
        const Node& first = node[-1];
        node->Box = first.Box;
        node->Box.Add(nodes_[first.End].Box);
    }
}

}  // namespace Lockstep
