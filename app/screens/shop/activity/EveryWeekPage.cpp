#include "app/screens/shop/activity/EveryWeekPage.h"

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/screens/shop/activity/DailyGifts.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"

namespace Quen {

void EveryWeekPage::OnAwake() {
    OnTap("btn_go", [] { UIManager::Instance().OpenUI(UITag::WeekSignWnd); });
}

Varnis::Task<> EveryWeekPage::Refresh() {
    constexpr std::int32_t kFirst = 4, kLast = 7;
    SetPage("reward", GameGlobal::ActivityModule()->HasGift(DailyGifts::kEveryWeek));
    for (const DailyGifts::Day& day : DailyGifts::DaysOf(DailyGifts::kEveryWeek)) {
        if (day.Number < kFirst || day.Number > kLast) continue;
        const auto place = Part<Kui::Component>("WeekSignItem" + std::to_string(day.Number));
        const auto item = Kavra::Data::GameDataManager::Instance().GetItemDetail(day.Gift->id);
        place->Child("DayTxt")->SetText(Lang(day.Task->Name));
        place->Child("ItemIcon")->SetIcon(Utilities::GetItemIconUrl(item));
        place->Child("ItemName")->SetText(item ? Lang(item->Name) : "");
    }
    co_return;
}

}  // namespace Quen
