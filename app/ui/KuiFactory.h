#pragma once

#include "framework/uikit/packages/Packages.h"

namespace Quen {

// Binds all components of the packages that have a class of their own.
void InitKuiFactory(Kui::Packages& packages);

}  // namespace Quen
