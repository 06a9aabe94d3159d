#pragma once

#include "framework/core/util/Random.h"

namespace Varnis::CUtils {

// The shared generator of the main thread. Other threads use one of their own.
Varnis::Random& Random();
void SetRandom(const Varnis::Random& generator);

}  // namespace Varnis::CUtils
