#pragma once

#include <cstdint>
#include <vector>

#include "app/ui/widgets/CommonMhItem.h"

// What the pages of the wardrobe do with the things in the player's bag.
namespace Quen::OwnThings {

// With how many of it there are.
void Show(std::int32_t item, CommonMhItem& cell);

// The server hears of those that were new, and the badge that leads to them goes.
void MarkAsSeen(const std::vector<std::int32_t>& items);

}  // namespace Quen::OwnThings
