#pragma once

#include "framework/uikit/packages/Packages.h"

namespace Quen {

// Lets `packages` make each shared widget with its own class.
void BindWidgets(Kui::Packages& packages);

}  // namespace Quen
