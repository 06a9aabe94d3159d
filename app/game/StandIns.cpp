#include "app/game/StandIns.h"

#include "app/core/GameGlobal.h"
#include "app/core/UIRows.h"
#include "app/game/AllWindows.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/StandInWnd.h"

namespace Quen {

using Varnis::Ref;

namespace {

class SettingStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInSetting"; }

private:
    void OnAwake() override {
        StandInWnd::OnAwake();
        OnTap("btn_logout", [] { GameGlobal::Instance().LogOut(); });
    }
};

template <class T>
Ref<UIBaseWnd> Make() {
    return Varnis::MakeRef<T>();
}

}  // namespace

void AddStandIns(UIFactories& factories) {
    factories.try_emplace("SettingWnd", Make<SettingStandIn>);
    factories.try_emplace("WardrobeWnd", Make<WardrobeStandIn>);
}

void WithholdStandIns() {
    for (const UIRow& row : UIRows())
        if (!row.Class.empty() && !AllWindows().contains(row.Class) && row.Class != "SettingWnd")
            UIDefine::Instance().Withheld.insert(row.Class);
}

}  // namespace Quen
