#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameTeamModule.h"
#include "framework/uikit/nodes/Root.h"

namespace Quen {

using Kavra::Data::Info::GameTeamData;
using Varnis::Ref;
using Varnis::Task;

namespace {

// The player types the number of a friend's room. The friend sees it in the room.
class SearchRoomWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        OnTap("SearchBtn", [this] { return Search(); });
        OnEnter("roomid", "SearchBtn");
        OnTap("closeBtn", [this] {
            Close();
            UIManager::Instance().OpenUI(UITag::RaceMode);
        });
    }
    void OnShown() override {
        Part("roomid")->SetText("");
        Kui::Root::Current().SetFocus(Part("roomid"));  // one types at once
    }

private:
    Task<> Search() {
        const std::string number = Part("roomid")->Text();
        Kui::Root::Current().SetFocus(Part("roomid"));  // for another number
        if (number.empty()) co_return Refuse("房间号不能为空");
        const auto team = co_await Here(GameGlobal::Client()->GameTeamModule->SearchGameTeam(number));
        if (!team) co_return Refuse("找不到房间");
        if (team->GameTeamState == Kavra::Data::Info::GameTeamState::MATCH) co_return Refuse("房间不可加入");
        if (team->IsClubMode() && !IsOfOwnClub(*team)) co_return Refuse("不是同一个俱乐部");
        EnterRoom(number, team->GameMode, team->GameTeamTemplateId);
    }
    static bool IsOfOwnClub(const GameTeamData& team) {
        const Varnis::Text& club = GameGlobal::CharacterModule()->RoleInfo->club_uuid;
        return std::ranges::all_of(team.GameTeamMembers->Values(),
                                   [&](const auto& member) { return member->Role->club_uuid == club; });
    }
    static void Refuse(const char* reason) { FloatingTipsManager::Instance().Fire(reason); }
};

}  // namespace

Ref<UIBaseWnd> MakeSearchRoomWnd() {
    return Varnis::MakeRef<SearchRoomWnd>();
}

}  // namespace Quen
