#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "app/ui/widgets/CommonMhItem.h"

// What the pages of the wardrobe do with the things in the player's bag.
namespace Quen::OwnThings {

// With how many of it there are.
void Show(std::int32_t item, CommonMhItem& cell);

// Empty cells behind them, so that three lines of three are full, and each later one.
template <class T>
void FillUp(std::vector<T>& things) {
    constexpr std::size_t kLine = 3, kFewest = 9;
    things.resize(std::max(kFewest, (things.size() + kLine - 1) / kLine * kLine));
}

// The server hears of those that were new, and the badge that leads to them goes.
void MarkAsSeen(const std::vector<std::int32_t>& items);

}  // namespace Quen::OwnThings
