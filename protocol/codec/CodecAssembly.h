#pragma once

#include "framework/core/types/Assembly.h"

namespace Kavra {

// The types of protocol/codec.
const Varnis::Assembly& CodecAssembly();

}  // namespace Kavra
