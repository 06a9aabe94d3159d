#pragma once

#include "framework/core/threading/Task.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// Puts a crown on a figure's head, above whatever the figure wears there. The crown is destroyed with the
// figure.
Varnis::Task<> PutCrownOn(Engine::Handle<Engine::GameObject> figure);

}  // namespace Quen
