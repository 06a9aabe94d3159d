#pragma once

#include "platform/engine/scene/Scenes.h"

namespace Quen {

// Starts the whole client, with all windows, in the main scene of the running application. The login opens
// within the next frames. PathIndexer tells where the data is. In debug builds, five quick presses at the
// same place open the log.
//
//     application.Scenes().Register(1, StartClient);
void StartClient(Engine::Scenes& scenes);

}  // namespace Quen
