#include <map>
#include <tuple>
#include <utility>
#include <vector>

#include "app/battle/session/MatchManager.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/IPage.h"
#include "app/ui/InvitePopArgs.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Rows.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/ClubModule.h"
#include "client/modules/GameTeamModule.h"
#include "client/modules/InviteModule.h"
#include "framework/uikit/nodes/ProgressBar.h"

namespace Quen {

using Kavra::Client::EventConstants;
using Kavra::Client::Modules::InvitePlayer;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::CLInviteNty;
using Kavra::Data::Info::GameMode;
using Kavra::Data::Info::KavraResponse;
using Kavra::Data::Info::PlayerState;
using Varnis::Ref;
using Varnis::Task;

namespace {

// How long an invitation can be accepted.
constexpr float kSeconds = 20;

double Now() {
    return Engine::Application::Current().Loop().GameSeconds();
}

// Players whom the player can invite to the team.
class CandidatesPage final : public IPage {
public:
    void Open(std::int32_t leaderScore) {
        const bool isForClub = GameGlobal::Client()->GameTeamModule->IsClubGameTeam();
        if (!IsHere()) SetPage("selectCtrl", isForClub ? kClub : kFriends);
        std::tie(lowest_, highest_) = GameDataManager::Instance().GetInvitableSegments(leaderScore);
        Part("segmentTxt")->SetText(Lang("可邀请{0}-{1}的玩家", Lang(lowest_->Name), Lang(highest_->Name)));
        Show();
    }
    // Call it in each frame. Who has not come in time can be invited again.
    void Pass() {
        if (std::erase_if(invited_, [](const auto& one) { return one.second <= Now(); }) > 0)
            players_.ShowAgain();
    }

protected:
    void OnAwake() override {
        for (const char* const tab : {"clubBtn", "friendBtn", "nearMatchBtn"})
            OnTap(tab, [this] { return Refresh(); });
        OnEvent(EventConstants::OnGameTeamUpdate, [this] { return SeeWhoHasCome(); });
        players_.Begin(Part<Kui::List>("playerList"),
                       [this](const InvitePlayer& player, Kui::Component& row) { ShowPlayer(player, row); });
    }
    void OnCloseButton() override { Wnd().Close(); }
    void OnHide() override { Fill({}, kNone); }

    // The player may have changed the tab while the answer was on its way.
    Task<> Refresh() override {
        const int tab = Tab();
        if (tab != shown_) Fill({}, kNone);
        std::vector<InvitePlayer> found = co_await Here(Find(tab));
        if (tab == Tab()) Fill(std::move(found), tab);
    }

private:
    enum : int { kNone = -1, kClub, kFriends };

    int Tab() const { return View()->Controller("selectCtrl")->Selected(); }
    static Task<std::vector<InvitePlayer>> Find(int tab) {
        auto& invitations = *GameGlobal::Client()->InviteModule;
        return tab == kClub      ? invitations.GetClubMembers()
               : tab == kFriends ? invitations.GetFriendPlayers()
                                 : invitations.GetLastMatchPlayer();
    }
    void Fill(std::vector<InvitePlayer> players, int tab) {
        shown_ = tab;
        SetPage("showEmpty", players.empty() && tab != kNone);
        players_.Fill(std::move(players));
    }

    void ShowPlayer(const InvitePlayer& player, Kui::Component& row) {
        const auto segment = GameDataManager::Instance().GetSegment(player.SegmentScore);
        row.Controller("showStatusCtrl")->Select(static_cast<int>(player.state));
        row.Controller("isMale")->Select(player.Sex == 1);
        row.Child("playerNameTxt")->SetText(PlayerNames::OneLine(player.Name));
        row.Child("segmentTxt")->SetText(Lang(segment->Name));
        row.Child("segIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, segment->Icon));
        const bool isInvited = invited_.contains(player.RoleId);
        row.Controller("isInvited")->Select(isInvited);
        const auto button = row.Child("inviteBtn");
        button->SetVisible(!isInvited && player.state == PlayerState::Empty && lowest_->Lv <= segment->Lv &&
                           segment->Lv <= highest_->Lv);
        OnTap(button, [this, player] { return Invite(player); });
    }

    Task<> Invite(InvitePlayer player) {
        const auto client = GameGlobal::Client();
        if (client->GameTeamModule->IsClubGameTeam() &&
            !co_await Here(client->ClubModule->IsClubMember(player.RoleId)))
            co_return FloatingTipsManager::Instance().Fire("不能邀请非俱乐部成员");
        // A refusal means that the invited player is busy by now, so the list is outdated.
        if (co_await Here(client->InviteModule->InviteReq(player.RoleId, player.AccountId)) !=
            KavraResponse::CODE_OK)
            co_return Begin(Refresh());
        invited_[player.RoleId] = Now() + kSeconds;
        players_.ShowAgain();
    }
    Task<> SeeWhoHasCome() {
        if (const auto& team = GameGlobal::Client()->GameTeamModule->GameTeam())
            for (const auto& member : team->GameTeamMembers->Values()) invited_.erase(member->Role->uuid);
        return Refresh();
    }

    Rows<InvitePlayer> players_;
    std::map<Varnis::Text, double> invited_;  // until when
    int shown_ = kNone;
    Ref<Kavra::Data::Table::Data::Segment> lowest_;
    Ref<Kavra::Data::Table::Data::Segment> highest_;
};

// The key of a text that names the mode of an invitation.
const char* NameOf(GameMode mode) {
    switch (mode) {
        case GameMode::RANK:
            return "排位赛组队模式";
        case GameMode::CURLING:
            return "冰壶对决";
        case GameMode::CLUB:
            return "invite_club_race";
        case GameMode::CLUBCURLING:
            return "invite_club_curling";
        default:
            return "休闲赛组队模式";
    }
}

// An invitation by another player.
class InvitationPage final : public IPage {
public:
    void Open(const Ref<CLInviteNty>& invitation) {
        if (!IsHere()) left_ = kSeconds;
        invitation_ = invitation;
        Part("Info0Txt")->SetText(Lang("{0}邀请你一起参与", PlayerNames::OneLine(invitation->PlayerName)));
        Part("Info1Txt")->SetText(Lang(NameOf(invitation->GameMode)));
        ShowTime();
        Show();
    }
    // Call it in each frame. The invitation closes after its time, or when a match begins.
    void Pass(float seconds) {
        left_ -= seconds;
        ShowTime();
        if (left_ <= 1 || MatchManager::Instance().IsOn()) Wnd().Close();
    }

protected:
    void OnAwake() override {
        OnTap("cancelBtn", [this] { Refuse(); });
        OnTap("acceptBtn", [this] {
            EnterRoom(invitation_->TeamId, invitation_->GameMode, invitation_->GameTeamTemplateId);
        });
    }
    void OnCloseButton() override { Refuse(); }

private:
    void Refuse() {
        GameGlobal::Client()->InviteModule->Refuse(*invitation_,
                                                   Engine::Application::Current().Loop().RealSeconds());
        FloatingTipsManager::Instance().Fire(
            Lang("invite_refused", PlayerNames::OneLine(invitation_->PlayerName)));
        Wnd().Close();
    }

    void ShowTime() const {
        Part("timeTxt")->SetText(std::to_string(static_cast<int>(left_)));
        Part<Kui::ProgressBar>("timeProgress")->SetValue((left_ - 1) / kSeconds * 100);
    }

    Ref<CLInviteNty> invitation_;
    float left_ = kSeconds;
};

// Invitations to teams: received ones, and the list of players whom one can invite.
class InvitePopWnd final : public UIBaseWnd {
protected:
    void OnAwake() override { CallMeInFrames(); }
    Task<> Refresh() override {
        const auto wish = GetArgs<InvitePopArgs>();
        invitation_ = wish && wish->Invitation ? &Page<InvitationPage>("InviteAndApplyPop") : nullptr;
        if (invitation_)
            invitation_->Open(wish->Invitation);
        else
            Candidates().Open(wish ? wish->SegmentScore : 0);
        return Task<>::FromResult();
    }
    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        if (!IsHere()) return;
        if (invitation_)
            invitation_->Pass(static_cast<float>(seconds));
        else
            Candidates().Pass();
    }

private:
    CandidatesPage& Candidates() { return Page<CandidatesPage>("RoomInviteAndApply"); }

    InvitationPage* invitation_ = nullptr;
};

}  // namespace

Ref<UIBaseWnd> MakeInvitePopWnd() {
    return Varnis::MakeRef<InvitePopWnd>();
}

}  // namespace Quen
