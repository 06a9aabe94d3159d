#pragma once

#include "framework/core/types/Assembly.h"

namespace Kavra {

// The types of protocol/messages.
const Varnis::Assembly& MessagesAssembly();

}  // namespace Kavra
