#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "app/core/Busy.h"
#include "app/core/ClientFollower.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/figures/CommonRoleModel.h"
#include "app/ui/ClubWndArgs.h"
#include "app/ui/Doors.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/OrganizeRoomArgs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/CommonTopRightBar.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/GameDataModule.h"
#include "client/modules/GameMatchModule.h"
#include "client/modules/GameTeamModule.h"
#include "framework/core/util/Format.h"
#include "framework/uikit/lists/List.h"
#include "framework/uikit/nodes/Graph.h"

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

// Where a team meets before its match: who is there, who is ready, and the number by which friends find it.
class OrganizeRoomWnd final : public UIBaseWnd {
protected:
    Task<> OnAwake() override {
        View()->Child<CommonTopRightBar>("commonTopRightBar")->SetItemId({2, 3});
        for (const auto& list : {List("teamMemberList"), List("curingTeamMemberList")})
            list->OnRender().Add<&OrganizeRoomWnd::ShowMember>(this);
        client_.Register<&OrganizeRoomWnd::Close>(EventConstants::OnGameDisconnected, this);
        client_.Register<&OrganizeRoomWnd::OnGameTeamUpdate>(EventConstants::OnGameTeamUpdate, this);
        client_.Register<&OrganizeRoomWnd::OnGameTeamStartMatch>(EventConstants::OnGameTeamStartMatch, this);
        OnClick("prepareBtn", [] { static_cast<void>(Team().GameTeamPrepare(false)); });
        OnClick("prepareCancelBtn", [] { static_cast<void>(Team().GameTeamPrepare(true)); });
        OnClick("startMatchBtn", [this] { static_cast<void>(Start()); });
        Doors::Lead(View()->Child("inviteBtn"), UITag::InvitePop);
        OnClick("inviteBtn", [this] { Invite(); });
        OnClick("backBtn", [this] { Leave(); });
        OnClick("cancleMatchBtn", [this] {
            static_cast<void>(GameGlobal::Client()->GameMatchModule->LeaveMatch());
            SetMatchClock(false);
        });
        CallMeInFrames();
        Refresh();
        co_return;
    }
    void OnResume() override {
        UIBaseWnd::OnResume();
        if (const auto wish = GetArgs<OrganizeRoomArgs>(); wish && (wish->IsRefresh || !Team().GameTeam()))
            Refresh();
        else
            OnGameTeamUpdate();
        args = nullptr;
        SetMatchClock(false);
    }
    void OnHide() override {
        UIBaseWnd::OnHide();
        // What others do meanwhile counts when the team is back.
        SetReadyClock(false);
    }
    void Disposing() override {
        client_.Stop();
        figures_.clear();
        UIBaseWnd::Disposing();
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        if (isReadyClockOn_) CountDown(static_cast<float>(seconds));
        if (!isMatchClockOn_) return;
        matchClock_ += static_cast<float>(seconds);
        const int whole = static_cast<int>(matchClock_);
        View()->Child("timeTopTxt")->SetText(Varnis::Format("{0}:{1}", whole / 60, whole % 60));
    }

private:
    static Kavra::Client::Modules::GameTeamModule& Team() { return *GameGlobal::Client()->GameTeamModule; }
    static Kavra::Client::Modules::GameDataModule& Data() { return *GameGlobal::Client()->GameDataModule; }
    static bool IsSelf(const Ref<GameMember>& member) {
        return member && member->Role->uuid == GameGlobal::CharacterModule()->GetRoleId();
    }
    Kui::Ref<Kui::List> List(const char* name) const { return View()->Child<Kui::List>(name); }
    void OnClick(const char* button, std::function<void()> action) {
        View()->Child(button)->OnClick().Add(std::move(action));
    }
    void Select(const char* controller, bool isOn) { View()->Controller(controller)->Select(isOn ? 1 : 0); }

    // ---- The team

    void Refresh() {
        if (const auto row = GameDataManager::Instance().GetGameTeamTemplate(Data().CurrentTeamTemplateId)) {
            minTeamCount_ = row->MinCount;
            maxTeamCount_ = row->MaxCount;
        }
        members_.assign(static_cast<std::size_t>(maxTeamCount_), nullptr);
        const GameMode mode = Data().GameMode;
        View()->Child("backBtn")->SetText(mode == GameMode::REST   ? GameDataManager::Lang("休闲赛")
                                          : mode == GameMode::RANK ? GameDataManager::Lang("排位赛")
                                                                   : "");
        Select("gameMode", Data().IsCuringMode());
        Select("showMatch", false);
        SetReadyClock(false);
        const auto wish = GetArgs<OrganizeRoomArgs>();
        args = nullptr;
        if (wish && !wish->IsRefresh && Team().GameTeam())
            ShowTeam();
        else
            static_cast<void>(Enter(wish ? wish->TeamId : Varnis::Text()));
    }

    // A team of his own for whoever names none.
    Task<> Enter(Varnis::Text teamId) {
        const auto alive = shared_from_this();
        bool isIn = true;
        if (teamId.IsNullOrEmpty())
            co_await Team().CreateGameTeam(Data().CurrentTeamTemplateId);
        else
            isIn = co_await Join(teamId);
        if (IsDisposed()) co_return;
        if (isIn) co_return ShowTeam();
        Close();
        FloatingTipsManager::Instance().Fire("加入房间失败");
    }
    static Task<bool> Join(Varnis::Text teamId) {
        try {
            co_return co_await Team().JoinGameTeam(teamId);
        } catch (const std::exception& error) {
            Log().Error("Nobody has opened the room", error);
        }
        co_return false;
    }
    void ShowTeam() {
        if (Team().GameTeam()) View()->Child("roomIdTxt")->SetText(Team().GameTeam()->Teamid.Str());
        OnGameTeamUpdate();
    }

    void OnGameTeamUpdate() {
        if (!UIManager::Instance().IsOpen(*this)) return;
        const auto team = Team().GameTeam();
        const bool isMember = team && std::ranges::any_of(team->GameTeamMembers->Values(), IsSelf);
        if (!isMember) {
            if (hasBeenIn_) GoBack();
            return;
        }
        hasBeenIn_ = true;
        const auto leader = team->GetLeader();
        const bool isMaster = IsSelf(leader);
        Select("ShowStartMatchBtn", isMaster);
        Select("ShowPrepareBtn", !isMaster);
        if (leader) View()->Child("MasterNameTxt")->SetText(PlayerNames::OneLine(leader->Role->name));
        if (Data().PlayerNumMode == PlayerNumMode::MULTIPLE) ShowMembers(*team);
        if (Data().IsCuringMode()) return;
        const bool isComplete = team->GameTeamMembers->Count() == maxTeamCount_ && team->IsAllReady();
        if (isComplete != isReadyClockOn_) SetReadyClock(isComplete);
    }

    void ShowMembers(const GameTeamData& team) {
        std::map<std::int32_t, Ref<GameMember>> sorted;
        for (const auto& [id, member] : *team.GameTeamMembers) sorted.emplace(id, member);
        std::ranges::fill(members_, nullptr);
        std::size_t place = 0;
        for (const auto& [id, member] : sorted)
            if (place < members_.size()) members_[place++] = member;
        List(Data().IsCuringMode() ? "curingTeamMemberList" : "teamMemberList")
            ->SetCount(static_cast<int>(members_.size()));
    }

    void ShowMember(int index, const Kui::Ref<Kui::Component>& row) {
        const auto& member = members_.at(static_cast<std::size_t>(index));
        row->SetVisible(member != nullptr);
        if (!member) return;
        const auto& role = *member->Role;
        row->Child<CharacterHeader>("characterHeader")
            ->SetFrame(static_cast<std::int32_t>(role.iconId), static_cast<std::int32_t>(role.iconFrameId),
                       "", false);
        row->Child("playerNameTxt")->SetText(PlayerNames::OneLine(role.name));
        const auto segment = GameDataManager::Instance().GetSegment(member->RoleSegmentScore);
        row->Child("segmentTxt")->SetText(GameDataManager::Lang(segment->Name));
        row->Child("segmentIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, segment->Icon));

        const auto leader = Team().GameTeam()->GetLeader();
        const bool isLeader = leader && leader->Role->uuid == role.uuid;
        const bool isReady = !isLeader && member->RoleState == GameTeamMemeberState::PREPARE;
        row->Controller("showStar")->Select(isLeader ? 1 : 0);
        row->Controller("showKick")->Select(!isLeader && IsSelf(leader) ? 1 : 0);
        row->Controller("showPrepary")->Select(isReady ? 1 : 0);
        if (IsSelf(member)) {
            Select("ShowPrepareBtn", !isLeader && !isReady);
            Select("showCancelPrepareBtn", isReady);
        }
        row->Child("kickBtn")->OnClick().Clear();
        row->Child("kickBtn")->OnClick().Add(
            [id = role.uuid] { static_cast<void>(Team().LeaveGameTeam(id)); });

        static_cast<void>(
            figures_[row->Number()].ShowIn(row->Child<Kui::Graph>("roleModelGraph"), role.Avatar->avatar));
    }

    // ---- Ready, and off

    void SetReadyClock(bool isOn) {
        isReadyClockOn_ = isOn;
        readyClock_ = kReadySeconds;
        Select("showTime", isOn);
    }
    void CountDown(float seconds) {
        readyClock_ -= seconds;
        const int whole = static_cast<int>(std::floor(readyClock_));
        View()->Child("timeTxt")->SetText(std::to_string(whole));
        if (whole > 0) return;
        isReadyClockOn_ = false;
        if (Team().GameTeam() && IsSelf(Team().GameTeam()->GetLeader())) Leave();
    }

    // A second tap waits for the first one's answer.
    Task<> Start() {
        const auto team = Team().GameTeam();
        if (!team || isStarting_) co_return;
        const int count = team->GameTeamMembers->Count();
        if (count < minTeamCount_ || count > maxTeamCount_)
            co_return FloatingTipsManager::Instance().Fire("队伍人数不足");
        if (!team->IsAllReady()) co_return FloatingTipsManager::Instance().Fire("有玩家未准备");
        const auto alive = shared_from_this();
        const Busy busy(isStarting_);
        const auto client = GameGlobal::Client();
        if (co_await client->GameTeamModule->StartGameTeamMatch())
            co_await client->GameMatchModule->StartMultipleMatch();
    }

    void OnGameTeamStartMatch() {
        if (Data().IsCuringMode()) SetMatchClock(true);
    }
    void SetMatchClock(bool isOn) {
        isMatchClockOn_ = isOn;
        matchClock_ = 0;
        Select("showToptime", isOn);
    }

    void Invite() {
        const auto leader = Team().GameTeam() ? Team().GameTeam()->GetLeader() : nullptr;
        if (!leader) return;
        const auto invitation = Varnis::MakeRef<InvitePopArgs>();
        invitation->IsInvite = true;
        invitation->SegmentScore = leader->RoleSegmentScore;
        UIManager::Instance().OpenUI(UITag::InvitePop, invitation);
    }

    // ---- The way back

    void Leave() {
        static_cast<void>(Team().LeaveGameTeam(GameGlobal::CharacterModule()->GetRoleId()));
        GoBack();
    }
    void GoBack() {
        hasBeenIn_ = false;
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

    ClientFollower client_;
    std::vector<Ref<GameMember>> members_;              // a free place is null
    std::map<std::uint64_t, CommonRoleModel> figures_;  // by the number of their row
    int minTeamCount_ = 1;
    int maxTeamCount_ = 1;
    bool hasBeenIn_ = false;  // the server has told of a team with this player
    bool isStarting_ = false;
    bool isReadyClockOn_ = false;
    float readyClock_ = kReadySeconds;  // seconds left
    bool isMatchClockOn_ = false;
    float matchClock_ = 0;
};

}  // namespace

Ref<UIBaseWnd> MakeOrganizeRoomWnd() {
    return Varnis::MakeRef<OrganizeRoomWnd>();
}

}  // namespace Quen
