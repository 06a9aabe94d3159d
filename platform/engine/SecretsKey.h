#pragma once

#include "platform/engine/Secrets.h"

namespace Engine {

// Whether the file of secrets exists and can be read with this key. For programs that have to know whether
// secrets are their own before they use them.
bool IsKeyOf(const Secrets::Files& files);

}  // namespace Engine
