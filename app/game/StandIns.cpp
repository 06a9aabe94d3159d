#include "app/game/StandIns.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Upstairs.h"
#include "app/core/figures/lobby/SceneManager.h"
#include "app/game/AllWindows.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/StandInWnd.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/GuideModule.h"
#include "client/modules/LoginModule.h"
#include "framework/uikit/lists/List.h"

namespace Quen {

using Kavra::Client::EventConstants;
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

// Takes the number of a friend's room.
class SearchRoomStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInSearchRoom"; }

private:
    Task<> OnAwake() override {
        View()->Child("SearchBtn")->OnClick().Add([this] { static_cast<void>(Search()); });
        co_return;
    }
    void OnShown() override {
        StandInWnd::OnShown();
        Number()->SetText("");
    }
    void OnCloseButton() override {
        Close();
        UIManager::Instance().OpenUI(UITag::RaceMode);
    }
    Kui::Ref<Kui::Node> Number() const { return View()->Child<Kui::Component>("roomid")->Child("content"); }

    Task<> Search() {
        const auto alive = shared_from_this();
        const std::string number = Number()->Text();
        if (number.empty()) co_return Refuse("房间号不能为空");
        const auto client = GameGlobal::Client();
        const auto team = co_await client->GameTeamModule->SearchGameTeam(number);
        if (!UIManager::Instance().IsOpen(*this)) co_return;
        if (!team) co_return Refuse("找不到房间");
        if (team->GameTeamState == Kavra::Data::Info::GameTeamState::MATCH) co_return Refuse("房间不可加入");
        Close();
        auto& choices = *client->GameDataModule;
        choices.GameMode = team->GameMode;
        choices.PlayerNumMode = team->PlayerNumMode;
        choices.CurrentTeamTemplateId = team->GameTeamTemplateId;
        UIManager::Instance().OpenUI(UITag::OrganizeRoom, Varnis::MakeRef<OrganizeRoomArgs>(number));
    }
    static void Refuse(const char* reason) { FloatingTipsManager::Instance().Fire(reason); }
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
        if (UIManager::Instance().GetUI(UITag::Loading)) UIManager::Instance().CloseUI(UITag::Loading);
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
    factories.try_emplace("SettingWnd", Make<SettingStandIn>);
    factories.try_emplace("SearchRoomWnd", Make<SearchRoomStandIn>);
    factories.try_emplace("HUDWnd", Make<HUDStandIn>);
    factories.try_emplace("WardrobeWnd", Make<WardrobeStandIn>);
}

void WithholdStandIns() {
    constexpr std::string_view useful[] = {"SettingWnd", "SearchRoomWnd"};
    for (const UIRow& row : kUIRows)
        if (!row.Class.empty() && !AllWindows().contains(row.Class) && !std::ranges::count(useful, row.Class))
            UIDefine::Instance().Withheld.insert(row.Class);
}

}  // namespace Quen
