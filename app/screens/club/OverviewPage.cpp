#include "app/screens/club/OverviewPage.h"

#include "app/core/GameGlobal.h"
#include "app/screens/club/ClubEvents.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/content/Provinces.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "app/ui/widgets/ClubLogo.h"
#include "client/modules/CharacterModule.h"
#include "framework/uikit/nodes/ProgressBar.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Info::ClubData;
using Varnis::Task;

void OverviewPage::OnAwake() {
    constexpr std::int32_t kHelp = 20002;
    OnEvent(ClubEvents::Score, [this] { ShowKnown(); });
    OnEvent(ClubEvents::People, [this] { ShowKnown(); });
    OnTap("btn_edit", [this] { SettingsWanted(); });
    OnTap("btn_notic_editor", [this] { NoticeWanted(); });
    OnTap("clubMatchBtn", [this] { ContestWanted(); });
    OnTap("tipsBtn", [] { FloatingTipsManager::Instance().ShowGamePlayDialog(kHelp); });
}

Task<> OverviewPage::Refresh() {
    const auto module = GameGlobal::Client()->ClubModule;
    if (!module->Detail) co_await Here(module->GetSelfClub());
    if (!module->Detail) co_return;
    ShowKnown();
    Begin(LearnCaptain(module->Detail));
    co_await Here(LearnChampion());
}

void OverviewPage::ShowKnown() {
    const auto detail = GameGlobal::Client()->ClubModule->Detail;
    if (!detail) return;
    ShowClub(*detail->Data);
    ShowOwn();
}

void OverviewPage::ShowClub(const ClubData& club) const {
    Part("lb_name")->SetText(PlayerNames::OneLine(club.Name));
    Part("lb_club_id")->SetText("ID " + std::to_string(club.DigitID));
    Part<ClubLogo>("logo")->Show(club.Logo, club.LogoBg);
    Part("lb_club_member")->SetText(ClubTexts::Members(club.Member->Count(), club.Level));
    Part("location")->SetText(Provinces::NameOf(club.Location));
    Part("lb_last_integral")->SetText(std::to_string(club.LastWeekScore));
    Part("lb_Integral")->SetText(std::to_string(club.WeekScore));
    Part("club_notice")->SetText(ClubTexts::Notice(club.Notice));
    SetPage("Isleader", Utilities::IsSelf(club.CaptainID));
    ShowLevel(club);
}

// The bar is full on the highest level, and on an unknown one.
void OverviewPage::ShowLevel(const ClubData& club) const {
    const GameDataManager& tables = GameDataManager::Instance();
    const bool hasNext = tables.LevelToScoreDic.ContainsKey(club.Level + 1);
    const double goal = hasNext ? tables.LevelToScoreDic.Get(club.Level + 1) : 1;
    const auto bar = Part<Kui::ProgressBar>("club_exp");
    bar->SetMaximum(goal);
    bar->SetValue(hasNext ? club.TotalScore : goal);
    Part("level")->SetText("Lv" + std::to_string(club.Level));
    Part("score")->SetText(std::to_string(club.TotalScore) +
                           (hasNext ? "/" + std::to_string(static_cast<std::int64_t>(goal)) : ""));
}

void OverviewPage::ShowOwn() const {
    const auto& module = *GameGlobal::Client()->ClubModule;
    const auto& role = *GameGlobal::CharacterModule()->RoleInfo;
    const auto record = module.GetClubMemberInfo(role.uuid);
    Part<CharacterHeader>("character_header")->ShowFace(role);
    Part("lb_self_integral")->SetText(record ? std::to_string(record->WeekScore) : "");
    Part("lb_self_int_rank")->SetText(record ? std::to_string(module.GetMemberRank(role.uuid)) : "");
}

Task<> OverviewPage::LearnCaptain(Varnis::Ref<Kavra::Client::Modules::ClubDetail> club) {
    const auto captain = co_await Here(club->CaptainSnap(*GameGlobal::CharacterModule()));
    const auto name = Part<Kui::TextField>("lb_captain");
    if (captain)
        PlayerNames::Show(*name, captain->name, captain->nameColorId);
    else
        name->SetText("");
}

Task<> OverviewPage::LearnChampion() {
    const auto champion =
        co_await Here(GameGlobal::Client()->ClubModule->GetClubPointWeekRankAndLastWeekChampoin());
    SetPage("HaveChampoinClub", champion != nullptr);
    if (!champion) co_return;
    Part<ClubLogo>("championClubIcon")->Show(champion->Logo, champion->LogoBg);
    Part("championClubName")->SetText(PlayerNames::OneLine(champion->name));
}

}  // namespace Quen
