/*
 * Seeds the default generator with the steady clock's current tick count.
 */
#include "framework/core/util/Random.h"

#include <chrono>

namespace Varnis {

Random::Random()
    : engine_(static_cast<std::uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count())) {}

}  // namespace Varnis
