#include "app/screens/progress/TaskListPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/BagModule.h"
#include "client/modules/TaskModule.h"
#include "framework/uikit/nodes/ProgressBar.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Info::TaskType;
using Varnis::Task;

void TaskListPage::OnAwake() {
    tasks_.Begin(Part<Kui::List>("taskList"),
                 [this](const OwnTasks::Row& task, Kui::Component& row) { ShowTask(task, row); });
    OnTap("allClaimBtn", [this] { return TakeAll(); });
}

Task<> TaskListPage::Refresh() {
    tasks_.Fill(OwnTasks::Where([this](const auto& row) {
        return row.Type == static_cast<std::int32_t>(TaskType::Task) &&
               row.Date == static_cast<std::int32_t>(date_);
    }));
    Part<Kui::Button>("allClaimBtn")->SetEnabled(HasReady());
    co_return;
}

void TaskListPage::ShowTask(const OwnTasks::Row& task, Kui::Component& row) {
    constexpr int kStars = 3;
    const std::int64_t progress = OwnTasks::ProgressOf(task->Id), goal = OwnTasks::GoalOf(*task);
    row.Child("name")->SetText(Lang(task->Name));
    row.Child("des")->SetText(Lang(task->Des));
    row.Child("progressText")->SetText(OwnTasks::ProgressText(*task));
    const auto bar = row.Child<Kui::ProgressBar>("progress");
    bar->SetMaximum(static_cast<double>(goal));
    bar->SetValue(static_cast<double>(progress));
    row.Controller("stars")->Select(
        static_cast<int>(std::min(progress * kStars / goal, std::int64_t{kStars})));
    row.Controller("c1")->Select(std::max(static_cast<int>(OwnTasks::StatusOf(task->Id)) - 1, 0));
    row.Controller("taskType")->Select(date_ == Date::Day ? "daily" : "weekly");
    OwnTasks::ShowRewards(*task, row);
    OnTap(row.Child("btnClaim"), [this, task] { return Take({task}); });
}

Task<> TaskListPage::TakeAll() {
    co_await Here(Take(tasks_.Data()));
}

bool TaskListPage::HasReady() const {
    return std::ranges::any_of(tasks_.Data(), [](const OwnTasks::Row& task) {
        return OwnTasks::StatusOf(task->Id) == OwnTasks::kReady;
    });
}

Task<> TaskListPage::Take(std::vector<OwnTasks::Row> tasks) {
    if (co_await Here(OwnTasks::Take(std::move(tasks)))) Taken();
    co_await Here(Refresh());
}

// ---- Gifts

void WeeklyTaskPage::OnAwake() {
    constexpr std::size_t kPlaces = 4;
    TaskListPage::OnAwake();
    for (const auto& [id, row] : Kavra::Data::GameDataManager::Instance().TaskPointRewardTemplate)
        if (row->Type == Kavra::Data::PointRewards::kGift && gifts_.size() < kPlaces) gifts_.push_back(row);
    for (std::size_t i = 0; i < gifts_.size(); ++i)
        OnTap(PlaceOf(i), [this, gift = gifts_[i]] { return TakeGift(gift); });
}

Task<> WeeklyTaskPage::Refresh() {
    co_await Here(TaskListPage::Refresh());
    if (gifts_.empty()) co_return;
    const std::int64_t points = PointsFor(gifts_.front());
    const std::int64_t most = std::ranges::max(gifts_, {}, NeedOf)->CostItem->num;
    Part("pointIcon")->SetIcon(Utilities::GetItemIconUrl(gifts_.front()->CostItem->id));
    Part("pointText")->SetText(std::to_string(points));
    const auto bar = Part<Kui::ProgressBar>("progress");
    bar->SetMaximum(static_cast<double>(most));
    bar->SetValue(static_cast<double>(points));
    for (std::size_t i = 0; i < gifts_.size(); ++i) {
        const auto place = PlaceOf(i);
        const std::int64_t need = NeedOf(gifts_[i]);
        place->Child("num")->SetText(std::to_string(need));
        place->Controller("status")->Select(IsReady(gifts_[i]) ? "ready" : points < need ? "ahead" : "taken");
        // The gift stands where the bar ends when there are enough points for it.
        const float share = static_cast<float>(need) / static_cast<float>(most);
        place->SetPosition({bar->Position().X + bar->Size().X * share, place->Position().Y});
    }
}

Kui::Ref<Kui::Component> WeeklyTaskPage::PlaceOf(std::size_t gift) const {
    return Part<Kui::Component>("gift" + std::to_string(gift + 1));
}

std::int64_t WeeklyTaskPage::NeedOf(const Gift& gift) {
    return gift->CostItem->num;
}
std::int64_t WeeklyTaskPage::PointsFor(const Gift& gift) {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(gift->CostItem->id);
}
bool WeeklyTaskPage::IsTaken(const Gift& gift) {
    return GameGlobal::TaskModule()->IsGetReward(gift->Id);
}

bool WeeklyTaskPage::IsReady(const Gift& gift) {
    return PointsFor(gift) >= NeedOf(gift) && !IsTaken(gift);
}

bool WeeklyTaskPage::HasReady() const {
    return TaskListPage::HasReady() || std::ranges::any_of(gifts_, IsReady);
}

// Takes rewards of tasks first, since they bring points for the gifts.
Task<> WeeklyTaskPage::TakeAll() {
    if (TaskListPage::HasReady()) co_await Here(TaskListPage::TakeAll());
    for (const Gift& gift : gifts_)
        if (IsReady(gift)) co_await Here(TakeGift(gift));
}

Task<> WeeklyTaskPage::TakeGift(Gift gift) {
    if (PointsFor(gift) < NeedOf(gift)) co_return FloatingTipsManager::Instance().Fire("积分不足");
    if (IsTaken(gift)) co_return FloatingTipsManager::Instance().Fire("已经领取过了");
    const auto module = GameGlobal::TaskModule();
    if (co_await Here(module->ClaimWeekPointGift(gift->Id)))
        Taken();
    else
        co_await Here(module->GetMuiTaskInfo());
    co_await Here(Refresh());
}

}  // namespace Quen
