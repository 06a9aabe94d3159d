#pragma once

#include "framework/core/util/Random.h"

namespace Varnis::CUtils {

// The generator that the main thread shares. Other threads bring their own.
Varnis::Random& Random();
void SetRandom(const Varnis::Random& generator);

}  // namespace Varnis::CUtils
