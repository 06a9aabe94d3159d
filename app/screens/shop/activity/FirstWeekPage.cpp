#include "app/screens/shop/activity/FirstWeekPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/screens/progress/OwnTasks.h"
#include "app/screens/shop/activity/DailyGifts.h"
#include "client/modules/ActivityModule.h"

namespace Quen {

using Varnis::Task;

namespace {

constexpr std::int32_t kDays = 7;

bool IsTaken(std::int32_t task) {
    return DailyGifts::StatusOf(task) == OwnTasks::kTaken;
}

}  // namespace

void FirstWeekPage::OnAwake() {
    days_.Begin(Part<Kui::List>("dayList"), &ShowDay, [this] {
        chosen_ = *days_.Chosen();
        ShowTasks();
    });
    tasks_.Begin(Part<Kui::List>("taskList"),
                 [this](std::int32_t task, CommonTaskItem& row) { ShowTask(task, row); });
}

Task<> FirstWeekPage::Refresh() {
    if (chosen_ == 0) chosen_ = std::clamp(Today(), 1, kDays);
    std::vector<std::int32_t> days(kDays);
    for (std::int32_t i = 0; i < kDays; ++i) days[static_cast<std::size_t>(i)] = i + 1;
    days_.Fill(std::move(days), chosen_ - 1);
    ShowTasks();
    co_return;
}

std::int32_t FirstWeekPage::Today() {
    const auto info = GameGlobal::ActivityModule()->ActivityInfos.Get(DailyGifts::kFirstWeek);
    return info ? info->TaskProgress : 0;
}

std::vector<std::int32_t> FirstWeekPage::TasksOf(std::int32_t day) {
    const auto row =
        Kavra::Data::GameDataManager::Instance().GetActivityTaskOpen(DailyGifts::kFirstWeek, day);
    if (!row || !row->TaskList) return {};
    return {row->TaskList->begin(), row->TaskList->end()};
}

void FirstWeekPage::ShowDay(std::int32_t day, Kui::Component& row) {
    const std::vector<std::int32_t> tasks = TasksOf(day);
    const bool isOpen = day <= Today();
    row.Child("day")->SetText(Lang("第 {0} 天", day));
    row.SetTouchable(isOpen);
    row.Controller("status")->Select(!isOpen                               ? "locked"
                                     : std::ranges::all_of(tasks, IsTaken) ? "done"
                                                                           : "open");
    row.Controller("news")->Select(isOpen && std::ranges::any_of(tasks, [](std::int32_t task) {
                                       return DailyGifts::StatusOf(task) == OwnTasks::kReady;
                                   }));
}

// ---- Tasks of the chosen day

void FirstWeekPage::ShowTasks() {
    std::vector<std::int32_t> tasks = TasksOf(chosen_);
    // Without data of the server, the row would keep showing its former task.
    std::erase_if(
        tasks, [](std::int32_t task) { return !GameGlobal::ActivityModule()->TaskInfos.ContainsKey(task); });
    std::ranges::sort(tasks, {}, [](std::int32_t task) { return std::pair(IsTaken(task), task); });
    tasks_.Fill(std::move(tasks));
}

void FirstWeekPage::ShowTask(std::int32_t task, CommonTaskItem& row) {
    row.SetData(GameGlobal::ActivityModule()->TaskInfos.Get(task));
    OnTap(row.Child("claimBtn"), [this, task] { return Claim(task); });
    const auto place = OwnTasks::PlaceFor(*Kavra::Data::GameDataManager::Instance().TaskTemplate.Get(task));
    row.Controller("leads")->Select(place.has_value());
    OnTap(row.Child("goBtn"), [place] {
        if (place) OwnTasks::GoTo(*place);
    });
}

Task<> FirstWeekPage::Claim(std::int32_t task) {
    if (co_await Here(DailyGifts::Take(DailyGifts::kFirstWeek, task))) Taken();
    co_await Here(Refresh());
}

}  // namespace Quen
