#include "app/game/StandIns.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UIRows.h"
#include "app/game/AllWindows.h"
#include "app/game/WardrobeStandIn.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/StandInWnd.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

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

// Takes the number of a friend's room.
class SearchRoomStandIn final : public StandInWnd {
public:
    std::string ContentName() const override { return "StandInSearchRoom"; }

private:
    void OnAwake() override {
        OnTap("SearchBtn", [this] { return Search(); });
    }
    void OnShown() override { Number()->SetText(""); }
    void OnCloseButton() override {
        Close();
        UIManager::Instance().OpenUI(UITag::RaceMode);
    }
    Kui::Ref<Kui::Node> Number() const { return Part("roomid/content"); }

    Task<> Search() {
        const std::string number = Number()->Text();
        if (number.empty()) co_return Refuse("房间号不能为空");
        const auto client = GameGlobal::Client();
        const auto team = co_await Here(client->GameTeamModule->SearchGameTeam(number));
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

template <class T>
Ref<UIBaseWnd> Make() {
    return Varnis::MakeRef<T>();
}

}  // namespace

void AddStandIns(UIFactories& factories) {
    factories.try_emplace("SettingWnd", Make<SettingStandIn>);
    factories.try_emplace("SearchRoomWnd", Make<SearchRoomStandIn>);
    factories.try_emplace("WardrobeWnd", Make<WardrobeStandIn>);
}

void WithholdStandIns() {
    constexpr std::string_view useful[] = {"SettingWnd", "SearchRoomWnd"};
    for (const UIRow& row : UIRows())
        if (!row.Class.empty() && !AllWindows().contains(row.Class) && !std::ranges::count(useful, row.Class))
            UIDefine::Instance().Withheld.insert(row.Class);
}

}  // namespace Quen
