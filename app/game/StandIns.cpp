#include "app/game/StandIns.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/StandInWnd.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/LoginModule.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Varnis::Ref;
using Varnis::Task;

namespace {

// A tap logs in with the name that stands there, which is account and role.
class LoginStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInLogin"; }

private:
    Task<> OnAwake() override {
        co_await StandInWnd::OnAwake();
        View()->Child<Kui::Component>("account_input")->Child("content")->SetText("Pip");
        View()->Child("startBtn")->OnClick().Add<&LoginStandIn::OnStart>(this);
        client_.Register<&LoginStandIn::OnBack>(EventConstants::OnReconnectSuccess, this);
    }
    void Disposing() override {
        client_.Stop();
        StandInWnd::Disposing();
    }

    void OnStart() {
        if (!isBusy_) static_cast<void>(LogIn());
    }
    // The connection was lost on the way in, and is there again.
    void OnBack() {
        if (UIManager::Instance().IsOpen(*this)) static_cast<void>(LogIn());
    }

    Task<> LogIn() {
        const Ref<LoginStandIn> self = Ref<Kui::Node>(shared_from_this()).As<LoginStandIn>();
        const Ref<GameGlobal::KavraClient> client = GameGlobal::Client();
        const int attempt = ++attempt_;
        isBusy_ = true;
        const Varnis::Text name = View()->Child<Kui::Component>("account_input")->Child("content")->Text();
        const bool isIn = co_await Connect(client, name) && co_await EnterGame(client, name);
        if (attempt != attempt_) co_return;
        isBusy_ = false;
        if (!isIn || client != GameGlobal::Client()) co_return;
        client->LoginModule->IsLogind = true;
        static_cast<void>(client->GuideModule->InitGuide());
        Close();
        UIManager::Instance().OpenUI(UITag::HUD);
    }

    static Task<bool> Connect(Ref<GameGlobal::KavraClient> client, Varnis::Text name) {
        if (client->GameSession().IsConnected()) co_return true;
        client->LoginModule->AccountID = name;
        client->LoginModule->Token = name;
        const bool isIn = co_await client->LoginModule->Connect();
        if (!isIn && client == GameGlobal::Client()) Upstairs::Instance().Windows().Fire("服务器验证失败！");
        co_return isIn;
    }

    // With a new role of the account's name, if it has none.
    static Task<bool> EnterGame(Ref<GameGlobal::KavraClient> client, Varnis::Text name) {
        const auto character = client->CharacterModule;
        if (character->RoleInfo != nullptr) co_return true;
        if (!co_await character->C2S_GetCharacterRequest()) co_return false;
        if (character->CharacterList->Count() == 0 &&
            !co_await character->C2S_CreateCharacterRequest(name, nullptr))
            co_return false;
        co_await character->C2S_CharacterEnterGameRequest(*character->CharacterList->Keys().begin(), "");
        co_return character->RoleInfo != nullptr;
    }

    ClientFollower client_;
    int attempt_ = 0;
    bool isBusy_ = false;  // the last attempt goes on
};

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

// The player at home, what all windows share, and a door to each of them.
class HUDStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInHUD"; }

private:
    Task<> OnAwake() override {
        co_await StandInWnd::OnAwake();
        FloatingTipsManager::Instance().AddItemChange();
        for (const UIBaseInfo& info : UIDefine::Map())
            if (!info.Type.empty() && info.Type != Info->Type) doors_.push_back(&info);
        const auto list = View()->Child<Kui::List>("doors");
        list->OnRender().Add<&HUDStandIn::NameDoor>(this);
        list->On(Kui::Events::RowClick).Add<&HUDStandIn::OpenDoor>(this);
        list->SetCount(static_cast<int>(doors_.size()));
        View()->Child<CommonTopRightBar>("top_right_bar")->SetItemId({2, 3});
        client_.Register<&HUDStandIn::ShowRole>(
            [](GameGlobal::KavraClient & client) -> auto& {
                return client.CharacterModule->OnRoleInfoChange;
            },
            this);
        ShowRole(nullptr);
        co_await GameGlobal::BagModule()->C2S_GetBagInfo();
        if (!IsDisposed()) View()->Child<CommonTopRightBar>("top_right_bar")->SetItemId({2, 3});
    }
    void Disposing() override {
        client_.Stop();
        StandInWnd::Disposing();
    }

    void ShowRole(const Ref<Kavra::Data::Info::ServerRoleInfoNotify>& notify) {
        const auto role = GameGlobal::CharacterModule()->RoleInfo;
        if (role == nullptr) return;
        if (IsDressedAnew(notify)) static_cast<void>(StandAtHome(role));
        View()->Child("title")->SetText(std::string(role->name));
        View()->Child<CharacterHeader>("head")->SetFrame(role->iconId, role->iconFrameId,
                                                         std::string(role->uuid), true);
    }

    static bool IsDressedAnew(const Ref<Kavra::Data::Info::ServerRoleInfoNotify>& notify) {
        using Kavra::Data::Info::RoleChangeField;
        return notify == nullptr || std::ranges::any_of(*notify->fields, [](RoleChangeField field) {
                   return field == RoleChangeField::All || field == RoleChangeField::Avatar;
               });
    }
    static Task<> StandAtHome(Ref<Kavra::Data::Info::QuenRoleInfo> role) {
        SceneManager& lobby = SceneManager::Instance();
        co_await lobby.AddPlayer(role);
        lobby.RoleAnim()->SetAnimStatus(RoleAnimStatus::MixedIdle);
    }

    void NameDoor(int index, const Ref<Kui::Component>& row) {
        row->SetText(doors_[static_cast<std::size_t>(index)]->TagName);
    }
    void OpenDoor(const Ref<Kui::EventContext>& tap) {
        const auto door = std::any_cast<Ref<Kui::Component>>(tap->Value());
        const int index = View()->Child<Kui::List>("doors")->IndexOfRow(*door);
        UIManager::Instance().OpenUI(doors_[static_cast<std::size_t>(index)]->Tag);
    }

    std::vector<const UIBaseInfo*> doors_;
    ClientFollower client_;
};

template <class T>
Ref<UIBaseWnd> Make() {
    return Varnis::MakeRef<T>();
}

}  // namespace

void AddStandIns(UIFactories& factories) {
    factories.try_emplace("LoginWnd", Make<LoginStandIn>);
    factories.try_emplace("SettingWnd", Make<SettingStandIn>);
    factories.try_emplace("HUDWnd", Make<HUDStandIn>);
    factories.try_emplace("WardrobeWnd", Make<WardrobeStandIn>);
}

}  // namespace Quen
