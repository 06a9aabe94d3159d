#include "app/screens/prix/CupBoardsPage.h"

#include <array>
#include <utility>
#include <vector>

#include "app/ui/widgets/CommonLeftTabNew.h"
#include "client/modules/EventConstants.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

namespace {

struct Period {
    const char* Name;
    const char* Icon;
};
constexpr std::array kPeriods = {Period{"今日", "icon/flag"}, Period{"本周", "icon/calendar"},
                                 Period{"本月", "icon/trophy"}};

}  // namespace

void CupBoardsPage::OnAwake() {
    places_.Begin(Part<Kui::List>("_typeRankList"), Part<Kui::Component>("own"));
    OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { return ShowBoard(shown_); });
}

void CupBoardsPage::Open(std::int32_t cup) {
    Show();
    // Related cups have numbers that follow each other, beginning with 1 as the last digit.
    constexpr std::int32_t kFamily = 10;
    const std::int32_t first = cup / kFamily * kFamily + 1;
    std::vector<LeftTabItemData> tabs;
    const auto& cups = Kavra::Data::GameDataManager::Instance().PrixGameTemplates;
    std::int32_t next = first;
    for (const Period& period : kPeriods)
        if (cups.ContainsKey(next++)) tabs.push_back({Lang(period.Name), period.Icon});
    const auto bar = Part<CommonLeftTabNew>("tabs");
    bar->SetVisible(tabs.size() > 1);
    bar->InitComp(
        std::move(tabs), [this, first](int tab) { Begin(ShowBoard(first + tab)); }, cup - first, true);
}

Varnis::Task<> CupBoardsPage::ShowBoard(std::int32_t cup) {
    const bool isOther = std::exchange(shown_, cup) != cup;
    const auto row = Kavra::Data::GameDataManager::Instance().PrixGameTemplates.Get(cup);
    Part("bg")->SetText(Lang(row->Des));
    if (isOther) {
        places_.Fill({});
        SetPage("RankIsNull", false);
    }
    auto best = co_await Here(BestInCup(*row));
    // The player may have changed the tab meanwhile.
    if (shown_ != cup) co_return;
    places_.Fill(std::move(best));
    SetPage("RankIsNull", places_.IsEmpty());
}

}  // namespace Quen
