#pragma once

#include "platform/engine/scene/Scenes.h"

namespace Quen {

// Starts the whole client in the main scene of the running application, with all of its windows. The login
// opens within the next frames. Its data lies where PathIndexer says. In debug builds, five quick presses at
// one place open the log.
//
//     application.Scenes().Register(1, StartClient);
void StartClient(Engine::Scenes& scenes);

}  // namespace Quen
