#include <algorithm>

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/screens/progress/OwnTasks.h"
#include "app/screens/shop/activity/DailyGifts.h"
#include "app/screens/shop/activity/EveryWeekPage.h"
#include "app/screens/shop/activity/FirstWeekPage.h"
#include "app/screens/shop/activity/SignPage.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonLeftTabNew.h"

namespace Quen {

using Varnis::Ref;
using Varnis::Task;

namespace {

// Activities for new players. Each has a tab, which disappears when the activity is over.
class NewHandActivityWnd final : public UIBaseWnd {
public:
    void Close() override { CloseForGood(); }

protected:
    void OnAwake() override {
        OnTap("btn_close", [this] { Close(); });
        Page<SignPage>("SignActivityPage").Taken.Add([this] { Cheer(); });
        Page<FirstWeekPage>("TaskPage").Taken.Add([this] { Cheer(); });
        Part<CommonLeftTabNew>("ActivityList")
            ->InitComp(
                Tabs(), [this](int tab) { SelectTab(tab); }, 0, false);
        OnEvent(ClientEvents::Activities, [this](const auto&) { ShowOpenTabs(); });
        OnEvent(Kavra::Client::EventConstants::OnReconnectSuccess, [this] { ShowOpenTabs(); });
        OwnOutfit::Instance().Changed.Add<&NewHandActivityWnd::ShowSelf>(this);
    }

    Task<> Refresh() override {
        ShowSelf();
        ShowOpenTabs();
        co_await Here(GameGlobal::ActivityModule()->C2S_GetActivityInfo());
        ShowOpenTabs();
        if (std::ranges::any_of(kActivities, DailyGifts::IsOpen)) co_return;
        FloatingTipsManager::Instance().Fire("活动已结束");
        Close();
    }

private:
    static constexpr std::int32_t kActivities[] = {DailyGifts::kSevenDays, DailyGifts::kFirstWeek,
                                                   DailyGifts::kEveryWeek};

    static std::vector<LeftTabItemData> Tabs() {
        std::vector<LeftTabItemData> tabs{{Lang("activity_101"), "icon/calendar"},
                                          {Lang("activity_102"), "icon/tasks"},
                                          {Lang("activity_103"), "icon/gift"}};
        for (std::size_t i = 0; i < tabs.size(); ++i) tabs[i].IsHide = !DailyGifts::IsOpen(kActivities[i]);
        return tabs;
    }

    // Clothes can be a gift, and be worn at once.
    void ShowSelf() { ShowOwnFigure(Part<Kui::Graph>("figure"), Mood::Hopeful); }

    void ShowOpenTabs() {
        const auto tabs = Part<CommonLeftTabNew>("ActivityList");
        tabs->RefreshItem(Tabs());
        if (!DailyGifts::IsOpen(kActivities[tab_])) {
            const auto* const open = std::ranges::find_if(kActivities, DailyGifts::IsOpen);
            if (open == std::end(kActivities)) return;
            tab_ = static_cast<std::size_t>(open - kActivities);
        }
        tabs->ItemSelect(static_cast<int>(tab_));
    }

    void SelectTab(int tab) {
        tab_ = static_cast<std::size_t>(tab);
        SetPage("view", tab);
        IPage* const pages[] = {&Page<SignPage>("SignActivityPage"), &Page<FirstWeekPage>("TaskPage"),
                                &Page<EveryWeekPage>("WeekSignPage")};
        HideAllBut(*pages[tab_]);
        pages[tab_]->Show();
    }

    void Cheer() { OwnTasks::Cheer(Figure(Part<Kui::Graph>("figure"))); }

    std::size_t tab_ = 0;
};

}  // namespace

Ref<UIBaseWnd> MakeNewHandActivityWnd() {
    return Varnis::MakeRef<NewHandActivityWnd>();
}

}  // namespace Quen
