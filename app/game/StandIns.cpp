#include "app/game/StandIns.h"

#include "app/core/GameGlobal.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/StandInWnd.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

class SettingStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInSetting"; }

private:
    Task<> OnAwake() override {
        co_await StandInWnd::OnAwake();
        View()->Child("btn_logout")->OnClick().Add<&SettingStandIn::OnLogOut>(this);
    }
    void OnLogOut() { GameGlobal::Instance().LogOut(); }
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

}  // namespace Quen
