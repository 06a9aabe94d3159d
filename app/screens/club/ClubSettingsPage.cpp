#include "app/screens/club/ClubSettingsPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/YiDunManager.h"
#include "app/screens/club/ClubTexts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/LetterCount.h"
#include "app/ui/content/Provinces.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/ClubModule.h"
#include "framework/core/util/NumberText.h"
#include "framework/core/util/Utf16.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

namespace {

constexpr std::size_t kShortestName = 2;
constexpr const char* kRankToAsk = "join_rank_drop";
constexpr const char* kRankToEnter = "auto_rank_drop";

}  // namespace

void ClubSettingsPage::OnAwake() {
    const GameDataManager& tables = GameDataManager::Instance();
    std::vector<std::string> names;
    for (const auto& [id, row] : tables.SegmentTemplate) {
        ranks_.push_back(row->Lv);
        names.push_back(ClubTexts::Rank(row->Lv));
    }
    for (const char* const box : {kRankToAsk, kRankToEnter}) Part<Kui::ComboBox>(box)->SetEntries(names);
    const auto cost = tables.GetCommon("CludCost");
    std::int32_t item = 0;
    Varnis::TryParseNumber(cost->Value2, item);
    Part("cost_coin")->SetText(Lang("club_cost", Utilities::GetItemCountStr(item, cost->Value1)));
    Part("input_club_name/content")->On(Kui::Events::Changed).Add([this] { ShowCount(); });
    OnTap("btn_change_logo", [this] {
        Hide();
        BadgeWanted(badge_);
    });
    OnTap("btn_create", [this] { return isNew_ ? Found() : Save(); });
}

void ClubSettingsPage::OpenForNew() {
    isNew_ = true;
    const auto [emblem, shape] = GameDataManager::Instance().GetDefauleLogo();
    badge_ = {emblem, shape};
    Part("input_club_name/content")->SetText("");
    ShowCount();
    Provinces::Offer(*Part<Kui::ComboBox>("location_box"));
    for (const char* const box : {kRankToAsk, kRankToEnter}) ChooseRank(box, ranks_.front());
    Show();
}

void ClubSettingsPage::OpenForOwn() {
    const auto club = GameGlobal::Client()->ClubModule->ClubData;
    if (!club) return;
    isNew_ = false;
    badge_ = {club->Logo, club->LogoBg};
    Provinces::Offer(*Part<Kui::ComboBox>("location_box"), club->Location);
    ChooseRank(kRankToAsk, club->JoinLevel);
    ChooseRank(kRankToEnter, club->AutoJoinLevel);
    Show();
}

void ClubSettingsPage::TakeBadge(Badge badge) {
    badge_ = badge;
    Show();
}

Task<> ClubSettingsPage::Refresh() {
    SetPage("IsModify", isNew_ ? "create" : "modify");
    Part<ClubLogo>("club_logo")->Show(badge_.Emblem, badge_.Shape);
    co_return;
}

void ClubSettingsPage::ShowCount() const {
    Part("countTxt")->SetText(LetterCount(*Part<Kui::TextInput>("input_club_name/content")));
}

void ClubSettingsPage::Close() {
    Hide();
    Closed();
}

std::int32_t ClubSettingsPage::RankIn(const char* box, std::int32_t unknown) const {
    const int chosen = Part<Kui::ComboBox>(box)->Chosen();
    return chosen < 0 ? unknown : ranks_.at(static_cast<std::size_t>(chosen));
}

void ClubSettingsPage::ChooseRank(const char* box, std::int32_t level) const {
    // For an unknown rank this is the index behind the last entry, which chooses none.
    Part<Kui::ComboBox>(box)->Choose(static_cast<int>(std::ranges::find(ranks_, level) - ranks_.begin()));
}

// Reads all fields before the first wait: only what was checked may be sent.
Task<> ClubSettingsPage::Found() {
    const std::string name = Part("input_club_name/content")->Text();
    const Badge badge = badge_;
    const std::int32_t toAsk = RankIn(kRankToAsk, 0), toEnter = RankIn(kRankToEnter, 0);
    const std::string home = Provinces::ChosenIn(*Part<Kui::ComboBox>("location_box"));
    if (name.empty()) co_return FloatingTipsManager::Instance().Fire("俱乐部名字为空");
    if (Varnis::LengthUtf16(name) < kShortestName)
        co_return FloatingTipsManager::Instance().Fire("名字长度小于2");
    if (!co_await Here(YiDunManager::Instance().CheckCreateClubName(name)))
        co_return FloatingTipsManager::Instance().FireBanText();
    co_await Here(GameGlobal::Client()->ClubModule->CreateClubRequest(name, toAsk, toEnter, badge.Emblem,
                                                                      badge.Shape, home));
}

Task<> ClubSettingsPage::Save() {
    const auto module = GameGlobal::Client()->ClubModule;
    const auto club = module->ClubData;
    if (!club) co_return;
    const bool isSaved = co_await Here(
        module->ModifyClubRequest("", badge_.Emblem, badge_.Shape, "", RankIn(kRankToAsk, club->JoinLevel),
                                  RankIn(kRankToEnter, club->AutoJoinLevel),
                                  Provinces::ChosenIn(*Part<Kui::ComboBox>("location_box"))));
    if (isSaved) FloatingTipsManager::Instance().Fire("修改成功。");
    Close();
}

}  // namespace Quen
