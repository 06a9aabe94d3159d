#pragma once

#include "platform/engine/Secrets.h"

namespace Engine {

// Whether there are secrets, and this is their key. For who wants to know whose they are before he uses them.
bool IsKeyOf(const Secrets::Files& files);

}  // namespace Engine
