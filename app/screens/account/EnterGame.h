#pragma once

#include "framework/core/base/Text.h"
#include "framework/core/threading/Task.h"

namespace Quen {

// Opens the lobby, and brings the player there with that role of his. Whoever is not let in is told so, and
// stands at the login again. The publisher hears of new roles.
Varnis::Task<> EnterGame(Varnis::Text roleId, bool isNew = false);

}  // namespace Quen
