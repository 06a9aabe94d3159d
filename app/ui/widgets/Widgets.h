#pragma once

#include "framework/uikit/packages/Packages.h"

namespace Quen {

// Makes each shared widget as its class, wherever it stands.
void BindWidgets(Kui::Packages& packages);

}  // namespace Quen
