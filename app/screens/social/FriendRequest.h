#pragma once

#include <cstdint>
#include <string>

#include "framework/core/threading/Task.h"

namespace Quen {

// Asks a player to be friends, and tells what has come of it, unless the server says why not. 200 when the
// request is on its way.
Varnis::Task<std::int32_t> AskToBeFriends(std::string id);

}  // namespace Quen
