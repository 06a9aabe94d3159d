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

// Half of the boxes on each side, along the axis on which their middles are spread most.
void BoundsTree::Split(const std::vector<Bounds>& boxes, int begin, int end) {
    const auto middle = [&](int item, int axis) {
        return std::int64_t{boxes[item].Min[axis]} + boxes[item].Max[axis];
    };
    const std::size_t place = nodes_.size();
    Bounds all = boxes[order_[begin]];
    for (int i = begin + 1; i < end; ++i) all.Add(boxes[order_[i]]);
    nodes_.push_back({all, 0, end - begin == 1 ? order_[begin] : -1});
    if (end - begin > 1) {
        int widest = 0;
        std::int64_t width = -1;
        for (int axis = 0; axis < 3; ++axis) {
            std::int64_t low = INT64_MAX, high = INT64_MIN;
            for (int i = begin; i < end; ++i) {
                low = std::min(low, middle(order_[i], axis));
                high = std::max(high, middle(order_[i], axis));
            }
            if (high - low <= width) continue;
            width = high - low;
            widest = axis;
        }
        const int half = (begin + end) / 2;
        std::nth_element(order_.begin() + begin, order_.begin() + half, order_.begin() + end,
                         [&](int a, int b) { return middle(a, widest) < middle(b, widest); });
        Split(boxes, begin, half);
        Split(boxes, half, end);
    }
    nodes_[place].End = static_cast<std::int32_t>(nodes_.size());
}

void BoundsTree::Refit(const std::vector<Bounds>& boxes) noexcept {
    for (auto node = nodes_.rbegin(); node != nodes_.rend(); ++node) {
        if (node->Item >= 0) {
            node->Box = boxes[node->Item];
            continue;
        }
        const Node& first = node[-1];
        node->Box = first.Box;
        node->Box.Add(nodes_[first.End].Box);
    }
}

}  // namespace Lockstep
