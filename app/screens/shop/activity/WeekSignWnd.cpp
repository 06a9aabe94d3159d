#include <algorithm>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/screens/progress/OwnTasks.h"
#include "app/screens/shop/activity/DailyGifts.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/Dates.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/ActivityModule.h"
#include "framework/uikit/lists/Scroller.h"
#include "tables/sheets/Calendar.h"

namespace Quen {

namespace Calendar = Kavra::Data::Calendar;
using Varnis::Ref;
using Varnis::Task;

namespace {

// Seven islands with a gift on each, new every week. On each day of login the player's figure jumps to the
// next island, and gets the gift there without a tap.
class WeekSignWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        OnTap("btn_close", [this] { Close(); });
        days_.Begin(Part<Kui::List>("rewardList"),
                    [](const DailyGifts::Day& day, Kui::Component& row) { ShowDay(day, row); });
        // The gift may have been lost with the connection.
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] {
            isDue_ = true;
            TakeGift();
        });
        OnEvent(ClientEvents::Activities, [this](const auto&) { days_.ShowAgain(); });
        CallMeInFrames();
    }

    Task<> Refresh() override {
        days_.Fill(DailyGifts::DaysOf(DailyGifts::kEveryWeek));
        ShowDates();
        ShowOwnFigure(Part<Kui::Graph>("hero/figure"), Mood::Hopeful);
        const auto hero = Part<Kui::Component>("hero");
        hero->Controller("gift")->Select("taken");
        const bool isDue = GameGlobal::ActivityModule()->HasGift(DailyGifts::kEveryWeek);
        // If the figure is about to jump, the list begins with the island before. It never scrolls past the
        // last four islands, which have the best gifts.
        const auto& list = days_.List();
        if (const auto island = list->ChildAt(0))
            list->Scrolling()->ScrollTo({std::clamp(Today() - 1 - isDue, 0, 3) * island->Size().X, 0});
        if (!isDue) co_return;
        ShowGift();
        hero->Controller("gift")->Select("ready");
        hero->Transition("小人跳")->Play(
            [this] { OwnTasks::Cheer(Figure(Part<Kui::Graph>("hero/figure"))); });
        isDue_ = true;
        co_await Here(Utilities::Delay(1.5F));
        TakeGift();
    }
    // Closing the window early does not lose the gift.
    void OnHide() override { TakeGift(); }

    void Updating(double seconds) override {
        UIBaseWnd::Updating(seconds);
        // The figure stays on today's island while the list scrolls.
        const auto& list = days_.List();
        const auto island = list->RowAt(Today() - 1);
        const auto hero = Part("hero");
        hero->SetVisible(static_cast<bool>(island));
        if (island)
            hero->SetPosition(
                {list->Position().X + island->Position().X - list->Scrolled().X, hero->Position().Y});
    }

private:
    // The number of today's island; 0 without the activity.
    static std::int32_t Today() {
        const auto activity = GameGlobal::ActivityModule()->GetWeekActivityInfo();
        return activity ? activity->TaskProgress : 0;
    }

    static void ShowDay(const DailyGifts::Day& day, Kui::Component& row) {
        const bool isTaken = DailyGifts::StatusOf(day.Task->Id) == OwnTasks::kTaken;
        row.Child("DayTxt")->SetText(Lang(day.Task->Name));
        row.Controller("Status")->Select(day.Number == Today() ? "today" : isTaken ? "taken" : "ahead");
        const auto item = row.Child<CommonItem>("item");
        item->InitCommonItem(day.Gift->id, day.Gift->num);
        item->SetNameVisible(false);
    }

    void ShowGift() {
        const auto today =
            std::ranges::find(days_.Data(), Today(), [](const DailyGifts::Day& day) { return day.Number; });
        const auto cell = Part<CommonItem>("hero/RewardShow/reward");
        if (today != days_.Data().end()) cell->InitCommonItem(today->Gift->id, today->Gift->num);
        cell->SetNameVisible(false);
    }

    void TakeGift() {
        const auto client = GameGlobal::Client();
        if (std::exchange(isDue_, false) && client && !client->IsGameDisconnected())
            static_cast<void>(Claim(client));
    }
    static Task<> Claim(Ref<GameGlobal::KavraClient> client) {
        const auto module = client->ActivityModule;
        if (!module->HasGift(DailyGifts::kEveryWeek)) co_return;
        // If the window is opened twice in a moment, the second request is refused, although the gift has
        // been taken.
        if (!co_await module->TryGetWeekSignReward() && module->HasGift(DailyGifts::kEveryWeek))
            Log().Error("领取失败");
    }

    // Shows the first and the last day of this week's round.
    void ShowDates() {
        const auto row = Kavra::Data::GameDataManager::Instance().GetActivity(DailyGifts::kEveryWeek);
        if (!row) return Log().Error("The weekly gifts have no dates");
        const std::int64_t length = row->EndTimeValue;
        const std::int64_t first =
            Calendar::RoundOf(Calendar::Today(), Calendar::DayOf(row->StartTimeValue), length);
        const auto day = [](std::int64_t number) { return DateText(Calendar::DateOf(number)); };
        Part("ActivityTime")->SetText(Lang("{0}——{1}", day(first), day(first + length - 1)));
    }

    Rows<DailyGifts::Day> days_;
    bool isDue_ = false;  // today's gift has not been asked for yet
};

}  // namespace

Ref<UIBaseWnd> MakeWeekSignWnd() {
    return Varnis::MakeRef<WeekSignWnd>();
}

}  // namespace Quen
