#include "app/game/StandIns.h"

#include "app/core/GameGlobal.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/StandInWnd.h"
#include "app/ui/UIManager.h"
#include "app/ui/content/KuiExtensions.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"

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

// Of all that one can play, a casual race alone.
class RaceModeStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInRaceMode"; }

private:
    Task<> OnAwake() override {
        co_await StandInWnd::OnAwake();
        KuiExtensions::AddListenerAsync(View()->Child("SingleBtn")->OnClick(), StartMatch);
    }

    static Task<> StartMatch() {
        const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
        auto& game = *client->GameDataModule;
        game.GameMode = Kavra::Data::Info::GameMode::REST;
        game.PlayerNumMode = Kavra::Data::Info::PlayerNumMode::SINGLE;
        game.CurrentTeamTemplateId = 1;
        if (!co_await client->GameMatchModule->StartSingleMatch(game.CurrentTeamTemplateId)) co_return;
        if (client != GameGlobal::Client()) co_return;
        UIManager::Instance().CloseUI(UITag::RaceMode);
        UIManager::Instance().OpenUI(UITag::Match);
    }
};

template <class T>
Ref<UIBaseWnd> Make() {
    return Varnis::MakeRef<T>();
}

}  // namespace

void AddStandIns(UIFactories& factories) {
    factories.try_emplace("SettingWnd", Make<SettingStandIn>);
    factories.try_emplace("RaceModeWnd", Make<RaceModeStandIn>);
    factories.try_emplace("WardrobeWnd", Make<WardrobeStandIn>);
}

}  // namespace Quen
