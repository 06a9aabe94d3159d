#pragma once

#include <string>
#include <string_view>

#include "platform/lockstep/numbers/Fixed.h"

namespace Simulation {

// The decimal number that names `value`, with as few digits as tell it from its neighbours: "0.1", "-12".
std::string ToText(Lockstep::Fixed value);

// The nearest number to a decimal one. False for anything else, and for numbers that are too large.
bool ReadFixed(std::string_view text, Lockstep::Fixed& result) noexcept;

}  // namespace Simulation
