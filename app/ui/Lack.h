#pragma once

#include <cstdint>

namespace Quen {

// Tells the player how much of an item is missing for `price`.
void TellLack(std::int32_t item, std::int64_t price);

}  // namespace Quen
