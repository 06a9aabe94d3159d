#pragma once

#include <cstdint>

namespace Quen {

// Says how much of an item the player lacks for such a price.
void TellLack(std::int32_t item, std::int64_t price);

}  // namespace Quen
