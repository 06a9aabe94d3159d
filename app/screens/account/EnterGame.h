#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/threading/Task.h"

namespace Quen {

// Opens the hub and enters the game with this role. If the server refuses, the player is told, and returns to
// the login. `isNew` also reports the role to the publisher.
Varnis::Task<> EnterGame(Varnis::Text roleId, bool isNew = false);

}  // namespace Quen
