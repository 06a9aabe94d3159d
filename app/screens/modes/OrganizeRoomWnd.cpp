#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/UITag.h"
#include "app/screens/modes/WaitClock.h"
#include "app/ui/ClubWndArgs.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/Refusals.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::GameMember;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::GameTeamData;
using Kavra::Data::Info::GameTeamMemeberState;
using Kavra::Data::Info::PlayerNumMode;
using Varnis::Ref;
using Varnis::Task;

namespace {

constexpr float kReadySeconds = 20;

// A team before its match: who is there, who is ready, and the number by which friends find the room.
class OrganizeRoomWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        Part<CommonTopRightBar>("commonTopRightBar")->SetItemId({2, 3});
        client_.Register(EventConstants::OnReconnectSuccess, [this] { GoOn(); });
        OnEvent(EventConstants::OnGameTeamUpdate, [this] { ShowTeam(); });
        OnEvent(EventConstants::OnGameTeamStartMatch,
                [this] { matchClock_.Set(*View(), Data().IsCuringMode()); });
        OnEvent(EventConstants::OnGameMatchRoomUpdate, [this] { EndSearch(); });
        OnEvent(EventConstants::OnGameMatchRoomTimeUpStopMatch, [this] { EndSearch(); });
        OnTap("prepareBtn", [] { return Team().GameTeamPrepare(false); });
        OnTap("prepareCancelBtn", [] { return Team().GameTeamPrepare(true); });
        OnTap("startMatchBtn", [this] { return Start(); });
        OnTap("inviteBtn", [] { Invite(); });
        OnTap("backBtn", [this] { Leave(); });
        OnTap("cancleMatchBtn", [this] {
            matchClock_.Set(*View(), false);
            return GameGlobal::Client()->GameMatchModule->LeaveMatch();
        });
        CallMeInFrames();
    }
    Task<> Refresh() override {
        const auto wish = std::exchange(args, nullptr).As<OrganizeRoomArgs>();
        if (!wish && hasBeenIn_) co_return ShowTeam();  // a search goes on under other windows
        matchClock_.Set(*View(), false);
        ShowMode();
        if (!wish || wish->IsRefresh || !HasRoom()) {
            Refusals::Instance().Forget();
            entry_ = Enter(wish ? wish->TeamId : Varnis::Text());
            if (!co_await Here(entry_)) {
                // The player may still be in another team, and would be drawn into its match without seeing
                // it.
                if (Team().GameTeam()) Begin(LeaveTeam());
                Close();
                if (!Refusals::Instance().Tell()) FloatingTipsManager::Instance().Fire("加入房间失败");
                co_return;
            }
        }
        ShowTeam();
    }
    void OnHide() override {
        hasBeenIn_ = false;
        entry_ = nullptr;
        // Stops the count-down. ShowTeam starts it again if everybody is ready.
        SetReadyClock(false);
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        if (isReadyClockOn_) CountDown(static_cast<float>(seconds));
        matchClock_.Pass(*View(), seconds);
    }

private:
    static Kavra::Client::Modules::GameTeamModule& Team() { return *GameGlobal::Client()->GameTeamModule; }
    static Kavra::Client::Modules::GameDataModule& Data() { return *GameGlobal::GameDataModule(); }
    // A team for one is from a search before.
    static bool HasRoom() {
        const auto& team = Team().GameTeam();
        return team && team->PlayerNumMode == PlayerNumMode::MULTIPLE;
    }
    static bool IsSelf(const Ref<GameMember>& member) {
        return member && Utilities::IsSelf(member->Role->uuid);
    }

    // ---- The team

    void ShowMode() {
        if (const auto row = GameDataManager::Instance().GetGameTeamTemplate(Data().CurrentTeamTemplateId)) {
            minTeamCount_ = row->MinCount;
            maxTeamCount_ = row->MaxCount;
        }
        const GameMode mode = Data().GameMode;
        const std::string title = mode == GameMode::REST   ? Lang("休闲赛")
                                  : mode == GameMode::RANK ? Lang("排位赛")
                                                           : "";
        const auto back = Part<Kui::Component>("backBtn");
        back->Controller("named")->Select(title.empty());
        SetPage("named", title.empty());
        back->SetText(title);  // the page has brought back an old text
        SetPage("gameMode", Data().IsCuringMode());
        SetPage("showMatch", 0);
        // Nobody can be invited until the team exists.
        Part("inviteBtn")->SetTouchable(false);
        SetReadyClock(false);
        members_.Begin(
            Part<Kui::List>(Data().IsCuringMode() ? "curingTeamMemberList" : "teamMemberList"),
            [this](const Ref<GameMember>& member, Kui::Component& row) { ShowMember(member, row); });
        members_.Fill(std::vector<Ref<GameMember>>(static_cast<std::size_t>(maxTeamCount_)));
    }

    // Makes a new team when `teamId` is empty.
    static Task<bool> Enter(Varnis::Text teamId) {
        if (teamId.IsNullOrEmpty()) {
            co_await Team().CreateGameTeam(Data().CurrentTeamTemplateId);
            co_return true;
        }
        try {
            co_return co_await Team().JoinGameTeam(teamId);
        } catch (const std::exception& error) {
            Log().Error("Nobody has opened the room", error);
        }
        co_return false;
    }

    void ShowTeam() {
        const auto team = Team().GameTeam();
        const bool isMember = team && std::ranges::any_of(team->GameTeamMembers->Values(), IsSelf);
        if (!isMember) {
            // On a slow line, the player is only now told that he has left the room before.
            if (!hasBeenIn_ || (entry_ && !entry_.IsCompleted())) return;
            if (!GameGlobal::Instance().IsCutOff()) FloatingTipsManager::Instance().Fire("room_sent_away");
            return GoBack();
        }
        hasBeenIn_ = true;
        left_ = nullptr;
        Part("inviteBtn")->SetTouchable(true);
        Part("roomIdTxt")->SetText(team->Teamid.Str());
        const auto leader = team->GetLeader();
        SetPage("ShowStartMatchBtn", IsSelf(leader));
        SetPage("ShowPrepareBtn", !IsSelf(leader));
        if (leader) Part("MasterNameTxt")->SetText(PlayerNames::OneLine(leader->Role->name));
        if (Data().PlayerNumMode == PlayerNumMode::MULTIPLE) ShowMembers(*team);
        if (Data().IsCuringMode()) return;
        const bool isComplete = team->GameTeamMembers->Count() == maxTeamCount_ && team->IsAllReady();
        if (isComplete != isReadyClockOn_) SetReadyClock(isComplete);
    }

    // Sorts the members by their numbers. A free place is null.
    void ShowMembers(const GameTeamData& team) {
        std::map<std::int32_t, Ref<GameMember>> sorted;
        for (const auto& [id, member] : *team.GameTeamMembers) sorted.emplace(id, member);
        std::vector<Ref<GameMember>> places;
        for (const auto& [id, member] : sorted) places.push_back(member);
        places.resize(static_cast<std::size_t>(maxTeamCount_));
        members_.Fill(std::move(places));
    }

    void ShowMember(const Ref<GameMember>& member, Kui::Component& row) {
        row.Controller("ground")->Select(Data().IsCuringMode());
        row.Controller("isFree")->Select(!member);
        if (!member) {
            OnTap(row.Child("freeBtn"), [] { Invite(); });
            return;
        }
        const auto& role = *member->Role;
        row.Child<CharacterHeader>("characterHeader")->ShowFace(role);
        row.Child("playerNameTxt")->SetText(PlayerNames::OneLine(role.name));
        const auto segment = GameDataManager::Instance().GetSegment(member->RoleSegmentScore);
        row.Child("segmentTxt")->SetText(Lang(segment->Name));
        row.Child("segmentIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, segment->Icon));

        const auto leader = Team().GameTeam()->GetLeader();
        const bool isLeader = leader && leader->Role->uuid == role.uuid;
        const bool isReady = !isLeader && member->RoleState == GameTeamMemeberState::PREPARE;
        row.Controller("showStar")->Select(isLeader);
        row.Controller("showKick")->Select(!isLeader && IsSelf(leader));
        row.Controller("showPrepary")->Select(isReady);
        if (IsSelf(member)) {
            SetPage("ShowPrepareBtn", !isLeader && !isReady);
            SetPage("showCancelPrepareBtn", isReady);
        }
        OnTap(row.Child("kickBtn"), [id = role.uuid] { return Team().LeaveGameTeam(id); });
        ShowFigure(row.Child<Kui::Graph>("roleModelGraph"), role.Avatar->avatar);
    }

    // After a reconnect, when the server has sent the current team.
    void GoOn() {
        const auto team = Team().GameTeam();
        if (!IsHere()) {
            // The request to leave was lost with the connection, so it is sent again.
            if (team && team->Teamid == left_) Begin(LeaveTeam());
        } else if (team && team->GameTeamState == Kavra::Data::Info::GameTeamState::MATCH) {
            GameGlobal::Fire(EventConstants::OnGameTeamStartMatch);
        } else if (!team || (hasBeenIn_ && !HasRoom())) {
            GoBack();  // the request for a room was lost, or the room has gone
        } else {
            matchClock_.Set(*View(), false);
        }
    }

    // ---- Ready, and off

    void SetReadyClock(bool isOn) {
        isReadyClockOn_ = isOn;
        readyClock_ = kReadySeconds;
        SetPage("showTime", isOn);
    }
    void CountDown(float seconds) {
        readyClock_ -= seconds;
        const int whole = static_cast<int>(std::floor(readyClock_));
        Part("timeTxt")->SetText(std::to_string(whole));
        if (whole > 0) return;
        SetReadyClock(false);
        if (Team().GameTeam() && IsSelf(Team().GameTeam()->GetLeader())) Leave();
    }

    Task<> Start() {
        const auto team = Team().GameTeam();
        if (!team) co_return;
        const int count = team->GameTeamMembers->Count();
        if (count < minTeamCount_ || count > maxTeamCount_)
            co_return FloatingTipsManager::Instance().Fire("队伍人数不足");
        if (!team->IsAllReady()) co_return FloatingTipsManager::Instance().Fire("有玩家未准备");
        if (co_await Here(Team().StartGameTeamMatch()))
            co_await Here(GameGlobal::Client()->GameMatchModule->StartMultipleMatch());
    }

    // A team on the ice waits for its match in this window.
    void EndSearch() {
        if (!Data().GameMatchRoom) matchClock_.Set(*View(), false);
    }

    static void Invite() {
        const auto leader = Team().GameTeam() ? Team().GameTeam()->GetLeader() : nullptr;
        if (!leader) return;
        const auto invitation = Varnis::MakeRef<InvitePopArgs>();
        invitation->SegmentScore = leader->RoleSegmentScore;
        UIManager::Instance().OpenUI(UITag::InvitePop, invitation);
    }

    // ---- The way back

    static Task<bool> LeaveTeam() { return Team().LeaveGameTeam(GameGlobal::CharacterModule()->GetRoleId()); }
    void Leave() {
        if (const auto team = Team().GameTeam()) left_ = team->Teamid;
        Begin(LeaveTeam());
        GoBack();
    }
    void GoBack() {
        Close();
        switch (Data().GameMode) {
            case GameMode::REST:
                return UIManager::Instance().OpenUI(UITag::RaceMode);
            case GameMode::RANK:
                return;
            case GameMode::CLUB:
            case GameMode::CLUBCURLING:
                return UIManager::Instance().OpenUI(
                    UITag::Club, Varnis::MakeRef<ClubWndArgs>(ClubWndArgs::ClubWndOpenType::ClubMatch));
            case GameMode::CURLING:
                return UIManager::Instance().OpenUI(UITag::SimulationTraining);
            default:
                return UIManager::Instance().OpenUI(UITag::RankingRace);
        }
    }

    Rows<Ref<GameMember>> members_;
    int minTeamCount_ = 1;
    int maxTeamCount_ = 1;
    bool hasBeenIn_ = false;  // the player has been in a team since the window opened
    Task<bool> entry_;        // ends when the lobby has answered to the last request for a room
    Varnis::Text left_;       // the number of the team that the player left last
    bool isReadyClockOn_ = false;
    float readyClock_ = kReadySeconds;  // seconds left
    WaitClock matchClock_{"timeTopTxt", "showToptime"};
};

}  // namespace

Ref<UIBaseWnd> MakeOrganizeRoomWnd() {
    return Varnis::MakeRef<OrganizeRoomWnd>();
}

}  // namespace Quen
