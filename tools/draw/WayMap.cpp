#include "tools/draw/WayMap.h"

#include <string_view>

namespace Varnis {

namespace {

// The map from above; the first row is at the top. The way leads from 'a' to 'b'.
constexpr std::string_view Rows[] = {
    "........#...............#...............",  //
    ".a......#...............#.....######....", "........#....#######....#.....#....#....",
    "........#....#.....#....#.....#....#....", "........#....#..........#.....#....#....",
    "........#....#.....#....#.....#....#....", "...######....#######....#.....######....",
    "........................#...............", "........................#...............",
    "######....########......######..########", "..............#.........................",
    "..............#.........................", "..............#......###................",
    "..............#......###.........#......", "....#######...#......###.........#......",
    "..........#...#..................#......", "..........#...#..................#......",
    "..........#...######..############......", "..........#......................#......",
    "######....#......................#......", "...............#####.............#......",
    "...............#...#.............#....b.", "...............#...#.............#......",
    "...............#...#....................",
};

}  // namespace

WayPlace::WayPlace(const WayMap& map, int x, int y)
    : Center((static_cast<float>(x) + 0.5F) * WayMap::Size, (static_cast<float>(y) + 0.5F) * WayMap::Size),
      map_(map),
      x_(x),
      y_(y) {}

int WayPlace::NextCount() const {
    int count = 0;
    ForEachNext([&](IMapNode&) { ++count; });
    return count;
}

bool WayPlace::ForEachNext(VisitorRef<IMapNode&> action) const {
    for (int x = x_ - 1; x <= x_ + 1; ++x) {
        for (int y = y_ - 1; y <= y_ + 1; ++y) {
            WayPlace* const next = map_.PlaceAt(x, y);
            const bool isReached = next != nullptr && next != this && map_.PlaceAt(x, y_) != nullptr &&
                                   map_.PlaceAt(x_, y) != nullptr;
            if (isReached && action(*next)) return true;
        }
    }
    return false;
}

WayMap::WayMap() : places_(static_cast<int>(Rows[0].size()), static_cast<int>(std::size(Rows))) {
    for (int x = 0; x < places_.Length(0); ++x) {
        for (int y = 0; y < places_.Length(1); ++y) {
            const char letter = Rows[places_.Length(1) - 1 - y][static_cast<std::size_t>(x)];
            if (letter == '#') continue;
            places_(x, y) = std::make_unique<WayPlace>(*this, x, y);
            ++count_;
            if (letter == 'a') from_ = places_(x, y).get();
            if (letter == 'b') to_ = places_(x, y).get();
        }
    }
}

void WayMap::ForEachNodes(VisitorRef<WayPlace&> action) const {
    for (const auto& place : places_)
        if (place != nullptr && action(*place)) return;
}

WayPlace* WayMap::PlaceAt(int x, int y) const {
    if (x < 0 || y < 0 || x >= places_.Length(0) || y >= places_.Length(1)) return nullptr;
    return places_(x, y).get();
}

WaySearch::WaySearch(Ref<WayMap> map) : map_(std::move(map)) {
    InitGraph(map_);
    InitCloseArea(*map_, nullptr);
}

Ref<WayStep> WaySearch::Find() {
    return FindPath(map_->From(), map_->To(), nullptr);
}

}  // namespace Varnis
