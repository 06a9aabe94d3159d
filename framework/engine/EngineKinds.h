#pragma once

#include <span>

#include "platform/engine/scene/ComponentKinds.h"

namespace Varnis::Engine3D {

// The components of this library that copies and bundles can bring. A program that wants them adds them to
// the Kinds of its Scenes.
std::span<const ::Engine::ComponentKind> FrameworkComponents();

}  // namespace Varnis::Engine3D
