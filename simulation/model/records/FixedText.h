#pragma once

#include <string>

#include "platform/lockstep/numbers/Fixed.h"

namespace Simulation {

// All digits that the number has: "-0.5", "3", "0.0999908447265625".
std::string ToText(Lockstep::Fixed value);

}  // namespace Simulation
