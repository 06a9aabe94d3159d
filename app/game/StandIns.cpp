#include "app/game/StandIns.h"

#include "app/core/UIRows.h"
#include "app/game/AllWindows.h"

namespace Quen {

void WithholdStandIns() {
    for (const UIRow& row : UIRows())
        if (!row.Class.empty() && !AllWindows().contains(row.Class))
            UIDefine::Instance().Withheld.insert(row.Class);
}

}  // namespace Quen
