#pragma once

#include "framework/core/threading/Task.h"
#include "platform/engine/scene/GameObject.h"

namespace Quen {

// Puts a crown on somebody's head, whatever he wears there. It goes with him.
Varnis::Task<> PutCrownOn(Engine::Handle<Engine::GameObject> figure);

}  // namespace Quen
