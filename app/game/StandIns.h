#pragma once

#include "app/ui/UIDefine.h"

namespace Quen {

// For players: only windows that are written are offered. Comes behind StartClient.
void WithholdStandIns();

}  // namespace Quen
