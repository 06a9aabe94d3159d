#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/modes/WaitClock.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/MatchModule.h"
#include "client/modules/TeamModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::Member;
using Kavra::Data::Info::PlayerNumMode;
using Kavra::Data::Info::Team;
using Kavra::Data::Info::Team_Code;
using Varnis::Ref;
using Varnis::Task;

namespace {

// A team before its training on the ice: who is there, and who is ready. Any member can start. Closing the
// window leaves the team, also when the match begins, so that nobody is drawn into the team's next match
// without seeing it.
class SimulationTrainRoomWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        members_.Begin(Part<Kui::List>("teamMemberList"),
                       [this](const Ref<Member>& member, Kui::Component& row) { ShowMember(member, row); });
        OnTap("prepareBtn", [] { return Teams().C2S_Prepare(true); });
        OnTap("prepareCancelBtn", [] { return Teams().C2S_Prepare(false); });
        OnTap("startMatchBtn", [this] { return Start(); });
        OnTap("cancleMatchBtn",
              [] { return GameGlobal::Client()->MatchModule->C2S_ClientCancelMatchRequest(); });
        LeadTo("backBtn", UITag::SimulationTraining);
        OnEvent(EventConstants::OnTeamUpdate, [this] { return SeeWhoIsThere(); });
        OnEvent(EventConstants::OnEnterMatch, [this] { clock_.Set(*View(), true); });
        OnEvent(EventConstants::OnGameMatchRoomUpdate, [this] {
            if (!GameGlobal::GameDataModule()->GameMatchRoom) clock_.Set(*View(), false);
        });
        client_.Register(EventConstants::OnReconnectSuccess, [this] { GoOn(); });
        CallMeInFrames();
    }
    Task<> Refresh() override {
        // The match and the results read this mode to find their way back.
        auto& data = *GameGlobal::GameDataModule();
        data.GameMode = GameMode::CURLING;
        data.PlayerNumMode = PlayerNumMode::SINGLE;

        const auto wish = std::exchange(args, nullptr).Cast<OrganizeRoomArgs>();
        const Varnis::Text id = wish ? wish->TeamId : Varnis::Text();
        const auto reply =
            co_await Here(Teams().C2S_JoinTeam(id, Kavra::Data::Info::TeamType::Curling, Team::MOST_PLACES));
        const auto team = reply.Data(&Kavra::Data::Info::ClientJoinTeamResponse::team);
        if (!team) co_return Refuse("加入房间失败");
        if (!id.IsNullOrEmpty() && team->id != id) co_return Refuse("已经在队伍中，请先退出队伍");
        ShowTeam(team);
    }
    void OnHide() override {
        team_ = nullptr;
        clock_.Set(*View(), false);
        LeaveTeam();
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        clock_.Pass(*View(), seconds);
    }

private:
    static Kavra::Client::Modules::TeamModule& Teams() { return *GameGlobal::Client()->TeamModule; }

    static void LeaveTeam() {
        if (const auto& client = GameGlobal::Client()) static_cast<void>(client->TeamModule->C2S_LeaveRoom());
    }
    void Refuse(const char* reason) {
        Close();
        FloatingTipsManager::Instance().Fire(reason);
    }

    // After a reconnect.
    void GoOn() {
        // The request to leave was lost with the connection, so it is sent again.
        if (!IsHere()) return LeaveTeam();
        if (!team_) return LeaveTo(UITag::SimulationTraining);
        Begin(SeeWhoIsThere(true));
    }

    // The event does not bring the team, so the server is asked. Before the player has joined there is
    // nothing to show.
    Task<> SeeWhoIsThere(bool wasAway = false) {
        if (!team_) co_return;
        const auto answer = co_await Here(Teams().C2S_SearchTeam(team_->id));
        const bool isMember =
            answer->team && answer->team->Members->Exist(GameGlobal::CharacterModule()->GetRoleId());
        if (!isMember && wasAway) FloatingTipsManager::Instance().Fire("match_place_lost");
        if (!isMember) co_return LeaveTo(UITag::SimulationTraining);
        ShowTeam(answer->team);
    }

    // Sorts the members by their places. A free place is null.
    void ShowTeam(const Ref<Team>& team) {
        team_ = team;
        const auto all = team->Members->members->Values();
        std::vector<Ref<Member>> places(all.begin(), all.end());
        std::ranges::stable_sort(places, {}, [](const Ref<Member>& member) { return member->index; });
        places.resize(Team::MOST_PLACES);
        members_.Fill(std::move(places));
    }

    void ShowMember(const Ref<Member>& member, Kui::Component& row) {
        row.Controller("isFree")->Select(!member);
        if (!member) return;
        row.Controller("showStar")->Select(member->RoleId == team_->LeaderRoleId);
        row.Controller("showPrepary")->Select(member->isPrepare);
        row.Child("playerNameTxt")->SetText(PlayerNames::OneLine(member->RoleName));
        ShowFigure(row.Child<Kui::Graph>("roleModelGraph"), member->Avatar);
        if (Utilities::IsSelf(member->RoleId)) SetPage("isPrepare", member->isPrepare);
    }

    Task<> Start() {
        const auto& members = members_.Data();
        const auto isThere = [](const Ref<Member>& member) { return member != nullptr; };
        if (std::ranges::count_if(members, isThere) < Team::FEWEST_PLACES)
            co_return FloatingTipsManager::Instance().Fire("队伍人数小于2人，无法开始比赛");
        if (std::ranges::any_of(members, [](const auto& member) { return member && !member->isPrepare; }))
            co_return FloatingTipsManager::Instance().Fire("队伍成员未全部准备，无法开始比赛");
        co_await Here(Teams().C2S_EnterMatch());
    }

    Ref<Team> team_;  // null until the player has joined
    Rows<Ref<Member>> members_;
    WaitClock clock_{"timeTxt", "showTime"};
};

}  // namespace

Ref<UIBaseWnd> MakeSimulationTrainRoomWnd() {
    return Varnis::MakeRef<SimulationTrainRoomWnd>();
}

}  // namespace Quen
