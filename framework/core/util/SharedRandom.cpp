/*
 * Makes one generator on first use; SetRandom overwrites it in place, keeping references valid.
 */
#include "framework/core/util/SharedRandom.h"

namespace Varnis::CUtils {

Varnis::Random& Random() {
    static auto& shared = *new Varnis::Random();
    return shared;
}

void SetRandom(const Varnis::Random& generator) {
    Random() = generator;
}

}  // namespace Varnis::CUtils
