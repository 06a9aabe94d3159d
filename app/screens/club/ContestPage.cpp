#include "app/screens/club/ContestPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubEvents.h"
#include "app/screens/club/ContestBoards.h"
#include "app/screens/modes/Starts.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Provinces.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "client/modules/CharacterModule.h"
#include "framework/core/collections/ArrayOf.h"

namespace Quen {

using Kavra::Data::Info::ClubGameType;
using Kavra::Data::Info::GameMode;
using Varnis::Task;

void ContestPage::OnAwake() {
    constexpr std::int32_t kHelp = 20003;
    OnTap("rankBtn", [this] { Page<ClubRankingPage>("ClubBattleInfo").Show(); });
    OnTap("rewardInfoBtn", [this] { Page<ClubRewardsPage>("ClubRewardInfo").Show(); });
    OnTap("membersPointsBtn", [this] { Page<MemberPointsPage>("ClubMemberPoint").Show(); });
    OnTap("btn_tips", [] { FloatingTipsManager::Instance().ShowGamePlayDialog(kHelp); });
    OnTap("startmatchBtn", [this] { Start(); });
    // Others may have raced meanwhile.
    for (const char* const page : {"ClubBattleInfo", "ClubRewardInfo", "ClubMemberPoint"})
        OnTap(std::string(page) + "/closeButton", [this] {
            Begin(LearnBest());
            return LearnRank();
        });
    OnEvent(ClubEvents::Score, [this] {
        ShowKnown();
        return LearnRank();
    });
}

Task<> ContestPage::Refresh() {
    game_ = {};
    const auto module = GameGlobal::Client()->ClubModule;
    if (!module->Detail) co_await Here(module->GetSelfClub());
    if (!module->Detail) co_return;
    ShowKnown();
    Begin(LearnBest());
    Begin(LearnRank());
    co_await Here(LearnGame());
}

void ContestPage::ShowKnown() {
    const auto& module = *GameGlobal::Client()->ClubModule;
    if (!module.Detail) return;
    const auto& club = *module.Detail->Data;
    Part("clubName")->SetText(PlayerNames::OneLine(club.Name));
    Part<ClubLogo>("clubLogo")->Show(club.Logo, club.LogoBg);
    Part("clubsPoints")->SetText(std::to_string(club.TotalGamePoints));
    Part("regionName")->SetText(Provinces::NameOf(club.Location));
    const auto& role = *GameGlobal::CharacterModule()->RoleInfo;
    const auto record = module.GetClubMemberInfo(role.uuid);
    Part<CharacterHeader>("own_header")->ShowFace(role);
    Part("weekPoints")->SetText(record ? std::to_string(record->WeekGamePoint) : "");
    ShowRank();
}

// A club without points of this week has no place, although the ranking puts it behind all others.
void ContestPage::ShowRank() const {
    constexpr int kOther = 3;
    const auto& module = *GameGlobal::Client()->ClubModule;
    const bool hasRaced = module.ClubData->WeekGamePoints > 0;
    const int rank = hasRaced ? module.GetMyClubRank() : 0;
    SetPage("medal", rank > 0 ? std::min(rank - 1, kOther) : kOther);
    Part("clubRank")->SetText(rank > 0 ? std::to_string(rank) : hasRaced ? "" : "–");
}

Task<> ContestPage::LearnBest() {
    const auto id = co_await Here(GameGlobal::Client()->ClubModule->GetClubMemberByGamePointRank(1));
    if (id.IsNullOrEmpty()) co_return;
    const auto best = co_await Here(GameGlobal::CharacterModule()->GetOtherPlayerSnap(id));
    SetPage("hasBest", best != nullptr);
    if (!best) co_return;
    Part<CharacterHeader>("character_header")->ShowFace(*best);
    PlayerNames::Show(*Part<Kui::TextField>("playerName"), best->name, best->nameColorId);
    if (best->avatar) ShowFigure(Part<Kui::Graph>("figure"), best->avatar);
}

Task<> ContestPage::LearnRank() {
    co_await Here(GameGlobal::Client()->ClubModule->GetClubPointWeekRankAndLastWeekChampoin());
    ShowRank();
}

Task<> ContestPage::LearnGame() {
    Part("GameCountTxt")->SetText("");
    game_ = co_await Here(GameGlobal::Client()->ClubModule->GetClubGameType());
    const auto row =
        Kavra::Data::GameDataManager::Instance().QuenClubMatchTemplate.Get(static_cast<std::int32_t>(game_));
    if (!row) co_return;
    const auto flags =
        co_await Here(GameGlobal::CharacterModule()->GetFlag(Varnis::ArrayOf<Varnis::Text>({row->Flag})));
    if (!flags || !flags->ContainsKey(row->Flag)) co_return;
    Part("GameCountTxt")
        ->SetText(Lang("剩余次数 {0}", std::max(row->Opportunity - flags->Get(row->Flag), 0)));
}

void ContestPage::Start() {
    if (game_ == ClubGameType()) return FloatingTipsManager::Instance().Fire("还不知道今天比什么，请稍等");
    Wnd().Close();
    OpenRoomFor(game_ == ClubGameType::oneturnMode ? GameMode::CLUBCURLING : GameMode::CLUB);
}

void ContestPage::OnCloseButton() {
    Closed();
}

}  // namespace Quen
