#include "app/screens/prix/CupPage.h"

#include <utility>

#include "app/core/Log.h"
#include "app/core/TimeConvertManager.h"
#include "app/core/UITag.h"
#include "app/screens/prix/CupBoardsPage.h"
#include "app/ui/Utilities.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Task;

std::string HoursOf(const Kavra::Data::Rows::PrixGame& cup) {
    if (cup.OpenTime == "-1") return Lang("全天开放");
    try {
        const auto [from, to] = TimeConvertManager::ConvertUtcToLocalAndFormat(
            TimeConvertManager::ParseUtcTimeRange(cup.OpenTime.View()));
        return from + "-" + to;
    } catch (const Varnis::ArgumentException& error) {
        Log().Warn("Nobody knows when cup " + std::to_string(cup.Id) + " is open", error);
        return {};
    }
}

// ---- Any cup

void CupPage::OnAwake() {
    OnTap("closeBtn", [this] { Left(); });
    OnTap("closeButton", [this] { Left(); });
    OnTap("tipBtn", [this] { AskedForRules(); });
    OnTap("goBtn", [this] { return Enter(cup_); });
    courses_.Begin(Part<Kui::List>("MapList"), [](std::int32_t id, Kui::Component& row) {
        const auto course = GameDataManager::Instance().GetMapTemplate(id);
        if (!course) return;
        row.Child("MapNameTxt")->SetText(Lang(course->Name));
        row.Child("MapIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, course->RandomPic));
        row.Child<Kui::Component>("Stars")->Controller("ShowStar")->Select(course->Star);
    });
}

void CupPage::Open(CupInfo cup) {
    cup_ = std::move(cup);
    Show();
}

Varnis::Ref<Kavra::Data::Rows::PrixGame> CupPage::Row() const {
    return GameDataManager::Instance().PrixGameTemplates.Get(cup_->TemplateId);
}

Task<> CupPage::Refresh() {
    const auto row = Row();
    Part("closeBtn")->SetText(Lang(row->Des));
    Part("number")->SetText(std::to_string(cup_->AttendNum));
    Part("timeTex")->SetText(HoursOf(*row));
    if (const auto banner = GameDataManager::Instance().GetPrixBannerByCode(cup_->code))
        Part("banner")->SetIcon(Utilities::GetItemUrl(UITag::PrixGame, banner->Banner2));
    const auto team = GameDataManager::Instance().TeamTemplate.Get(row->Map);
    std::vector<std::int32_t> courses;
    if (team && team->FixedMap) courses.assign(team->FixedMap->begin(), team->FixedMap->end());
    SetPage("isRandomMap", courses.empty());
    courses_.Fill(std::move(courses));
    co_return;
}

// ---- Those with a board

void RankedCupPage::OnAwake() {
    CupPage::OnAwake();
    OnTap("rankBtn", [this] { Page<CupBoardsPage>("PrixGameRank").Open(Cup()->TemplateId); });
    places_.Begin(Part<Kui::List>("_mainRankList"), Part<Kui::Component>("own"));
}

Task<> RankedCupPage::Refresh() {
    co_await Here(CupPage::Refresh());
    if (const auto banner = GameDataManager::Instance().GetPrixBannerByCode(Cup()->code)) {
        Part("TextCol")->SetIcon(Utilities::GetItemUrl(UITag::PrixGame, banner->TextCol));
        Part("title")->SetText(Lang(banner->SecondTitle));
    }
    const auto cup = Row();
    if (std::exchange(listed_, cup) != cup) {
        // Until the server has answered, nobody knows whether the first place is free.
        places_.Fill({});
        SetPage("RankIsNull", false);
    }
    auto best = co_await Here(BestInCup(*cup));
    // The page may show another cup by now.
    if (cup != Row()) co_return;
    places_.Fill(std::move(best));
    SetPage("RankIsNull", places_.IsEmpty());
}

}  // namespace Quen
