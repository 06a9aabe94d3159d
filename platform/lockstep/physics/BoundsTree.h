#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace Lockstep {

// A box along the axes of the world, edges included; the numbers are raw ones of Fixed. The fourth ones are
// always 0: processors compare four numbers as fast as one.
struct Bounds {
    using Corner = std::array<std::int32_t, 4>;
    // Empty, to begin with.
    alignas(16) Corner Min{INT32_MAX, INT32_MAX, INT32_MAX, 0};
    alignas(16) Corner Max{INT32_MIN, INT32_MIN, INT32_MIN, 0};

    constexpr bool Overlaps(const Bounds& other) const noexcept {
        // Without branches, which the processor could not predict.
        int isApart = 0;
        for (int i = 0; i < 4; ++i) isApart |= int{other.Max[i] < Min[i]} | int{Max[i] < other.Min[i]};
        return isApart == 0;
    }
    constexpr void Add(const Bounds& other) noexcept {
        for (int i = 0; i < 4; ++i) {
            Min[i] = other.Min[i] < Min[i] ? other.Min[i] : Min[i];
            Max[i] = other.Max[i] > Max[i] ? other.Max[i] : Max[i];
        }
    }
    constexpr Bounds Widened(std::int32_t by) const noexcept {
        return {{Min[0] - by, Min[1] - by, Min[2] - by}, {Max[0] + by, Max[1] + by, Max[2] + by}};
    }
};

// Finds boxes by their place. When boxes have moved, Refit is enough: searches find the same as in a new
// tree, though they get slower the more the boxes mix.
class BoundsTree {
public:
    // The number of a box is its index in `boxes`.
    void Build(const std::vector<Bounds>& boxes);
    // Takes the new places of the same boxes.
    void Refit(const std::vector<Bounds>& boxes) noexcept;

    // Calls `visit` with the number of each box that overlaps `place`, in any order.
    template <class TVisit>
    void Find(const Bounds& place, const TVisit& visit) const {
        const int end = static_cast<int>(nodes_.size());
        for (int i = 0; i < end;) {
            const Node& node = nodes_[i];
            if (!node.Box.Overlaps(place)) {
                i = node.End;
                continue;
            }
            if (node.Item >= 0) visit(node.Item);
            ++i;
        }
    }

private:
    // The first child follows its parent. The second child follows all that belongs to the first.
    struct Node {
        Bounds Box;
        std::int32_t End;   // the index behind all nodes below this one
        std::int32_t Item;  // the number of the box; -1 for a node with children
    };

    void Split(const std::vector<Bounds>& boxes, int begin, int end);
    // Sorts the boxes into two parts. Returns where the second one begins.
    int Divide(const std::vector<Bounds>& boxes, int begin, int end, const Bounds& all);

    std::vector<Node> nodes_;
    std::vector<std::int32_t> order_;
};

}  // namespace Lockstep
