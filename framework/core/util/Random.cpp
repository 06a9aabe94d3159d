#include "framework/core/util/Random.h"

#include <chrono>

namespace Varnis {

Random::Random()
    : engine_(static_cast<std::uint64_t>(std::chrono::steady_clock::now().time_since_epoch().count())) {}

namespace CUtils {

Varnis::Random& Random() {
    static auto& shared = *new Varnis::Random();
    return shared;
}

void SetRandom(const Varnis::Random& generator) {
    Random() = generator;
}

}  // namespace CUtils

}  // namespace Varnis
