#include "app/game/StandIns.h"

#include "app/core/UIRows.h"
#include "app/game/AllWindows.h"
#include "app/game/WardrobeStandIn.h"

namespace Quen {

void AddStandIns(UIFactories& factories) {
    factories.try_emplace("WardrobeWnd",
                          []() -> Varnis::Ref<UIBaseWnd> { return Varnis::MakeRef<WardrobeStandIn>(); });
}

void WithholdStandIns() {
    for (const UIRow& row : UIRows())
        if (!row.Class.empty() && !AllWindows().contains(row.Class))
            UIDefine::Instance().Withheld.insert(row.Class);
}

}  // namespace Quen
