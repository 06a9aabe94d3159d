#include "app/screens/shop/activity/SignPage.h"

#include <algorithm>
#include <utility>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/screens/progress/OwnTasks.h"
#include "app/screens/shop/activity/DailyGifts.h"
#include "app/ui/Utilities.h"

namespace Quen {

using Varnis::Task;

namespace {

bool IsReady(const DailyGifts::Day& day) {
    return DailyGifts::StatusOf(day.Task->Id) == OwnTasks::kReady;
}

}  // namespace

void SignPage::OnAwake() {
    OnTap("btn_claim", [this] { return Claim(); });
}

Task<> SignPage::Refresh() {
    constexpr std::int32_t kPlaces = 7;
    const std::vector<DailyGifts::Day> days = DailyGifts::DaysOf(DailyGifts::kSevenDays);
    SetPage("reward", GameGlobal::ActivityModule()->HasGift(DailyGifts::kSevenDays));
    for (const DailyGifts::Day& day : days) {
        if (day.Number > kPlaces) continue;
        const auto place = Part<Kui::Component>("d" + std::to_string(day.Number));
        place->Child("day")->SetText(Lang(day.Task->Name));
        place->Child("icon")->SetIcon(Utilities::GetItemIconUrl(day.Gift->id));
        place->Child("num")->SetText("X " + std::to_string(day.Gift->num));
        const bool isTaken = DailyGifts::StatusOf(day.Task->Id) == OwnTasks::kTaken, isReady = IsReady(day);
        place->Controller("status")->Select(isTaken ? "taken" : isReady ? "ready" : "ahead");
        place->SetTouchable(isReady);
        // The day presses the button, so that taps on both claim once.
        OnTap(place, [this, number = day.Number] {
            tapped_ = number;
            Part<Kui::Button>("btn_claim")->Click(true);
        });
    }
    co_return;
}

Task<> SignPage::Claim() {
    std::vector<DailyGifts::Day> days = DailyGifts::DaysOf(DailyGifts::kSevenDays);
    const int tapped = std::exchange(tapped_, 0);
    std::ranges::stable_partition(days, [&](const DailyGifts::Day& day) { return day.Number == tapped; });
    const auto day = std::ranges::find_if(days, IsReady);
    if (day == days.end()) co_return;
    if (co_await Here(DailyGifts::Take(DailyGifts::kSevenDays, day->Task->Id))) Taken();
    co_await Here(Refresh());
}

}  // namespace Quen
