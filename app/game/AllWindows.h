#pragma once

#include "app/ui/UIDefine.h"

namespace Quen {

// What makes each window that has a source.
const UIFactories& AllWindows();

}  // namespace Quen
