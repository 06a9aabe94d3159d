#pragma once

#include <span>

#include "platform/engine/scene/ComponentKinds.h"

namespace Varnis::Engine3D {

// The components of this library that copied objects and bundles can contain. A program that wants them adds
// them to the Kinds of its Scenes.
std::span<const ::Engine::ComponentKind> FrameworkComponents();

}  // namespace Varnis::Engine3D
