#pragma once

#include <cstdint>
#include <vector>

#include "app/ui/widgets/CommonMhItem.h"

// What all pages of the wardrobe do with the items in the player's bag.
namespace Quen::OwnThings {

// Shows an item, and how many of it the player has.
void Show(std::int32_t item, CommonMhItem& cell);

// Tells the server which of these items are no longer new, so that their red points disappear.
void MarkAsSeen(const std::vector<std::int32_t>& items);

}  // namespace Quen::OwnThings
