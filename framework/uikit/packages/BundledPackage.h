#pragma once

#include "framework/uikit/packages/Packages.h"
#include "platform/engine/bundles/Bundle.h"

namespace Kui {

// Adds a package that lies in a bundle of its own, as the build makes it. Its pictures are loaded already.
// Raises FormatException if the bundle has no such package, and all that Packages::Add raises.
void AddPackage(Packages& packages, const std::string& name, std::shared_ptr<Engine::Bundle> bundle);

}  // namespace Kui
