#pragma once

#include <cstdint>
#include <string>

#include "framework/core/threading/Task.h"

namespace Quen {

// Asks a player to be a friend, and tells the result in a message. Returns CODE_OK when the request was sent.
Varnis::Task<std::int32_t> AskToBeFriends(std::string id);

}  // namespace Quen
