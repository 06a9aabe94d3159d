#pragma once

#include "app/ui/UIDefine.h"

namespace Quen {

// For windows that nobody has written yet, and without which one cannot get anywhere, as out again. Those
// that are written stay.
void AddStandIns(UIFactories& factories);

// For players: only windows that are written are offered. Comes behind StartClient.
void WithholdStandIns();

}  // namespace Quen
