#pragma once

#include "app/ui/UIDefine.h"

namespace Quen {

// The functions that create windows, one for each window with a source file of its own.
const UIFactories& AllWindows();

}  // namespace Quen
