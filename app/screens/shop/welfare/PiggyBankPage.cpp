#include "app/screens/shop/welfare/PiggyBankPage.h"

#include <algorithm>
#include <tuple>

#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonTaskItem.h"
#include "client/modules/BagModule.h"
#include "client/modules/RaceModule.h"
#include "tables/sheets/Calendar.h"

namespace Quen {

using Kavra::Client::Modules::BagModule;
using Kavra::Data::GameDataManager;
using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Proto::ActivityStatus;
using Varnis::Task;

bool PiggyBankPage::PigTask::IsSaved() const {
    return Info->status == TaskStatus::Claimed || Info->status == TaskStatus::Completed;
}

void PiggyBankPage::OnAwake() {
    tasks_.Begin(Part<Kui::List>("TaskList"),
                 [this](const PigTask& task, Kui::Component& row) { ShowTask(task, row); });
    OnTap("btn_get", [this] { return Open(); });
}

Varnis::Ref<Kavra::Data::Rows::QuenPiggyBank> PiggyBankPage::Pig() {
    for (const auto& [id, activity] : GameGlobal::ActivityModule()->ActivityInfos)
        if (activity->Status == ActivityStatus::InProgess)
            if (const auto pig = GameDataManager::Instance().PiggyBankTemplate.Get(id)) return pig;
    return nullptr;
}

Task<> PiggyBankPage::Refresh() {
    const auto pig = Pig();
    SetPage("iscomplete", pig ? "running" : "over");
    if (!pig) co_return;
    ListTasks(pig->Id);
    Part("des")->SetText(Lang(pig->Des));
    const auto savings = Part("progess");
    savings->SetIcon(Utilities::GetItemIconUrl(pig->RewardId));
    savings->SetText(Varnis::Format("[color={0}]{1}[/color]/{2}",
                                    Saved() < pig->Target ? "#C93050" : "#E8920C", Saved(), pig->Target));
    Varnis::HashMap<std::int32_t, std::int64_t> inside;
    BagModule::GetDropItems(pig->Drop, inside);
    for (const auto& [item, count] : inside) Part<CommonItem>("prize")->InitCommonItem(item, count);
    Part<CommonItem>("prize")->SetNameVisible(false);
    Part("discountTxt")->SetText(Lang("{0}折", pig->Discount, 100 - 10 * pig->Discount));
    Part("btn_get")->SetText(Lang("{0}元领取", pig->Target * pig->Discount / 10));
    co_await Here(ShowTimeLeft());
}

// Tasks that are not done yet come first.
void PiggyBankPage::ListTasks(std::int32_t pig) {
    std::vector<PigTask> tasks;
    for (const auto& [id, info] : GameGlobal::ActivityModule()->TaskInfos) {
        const auto row = GameDataManager::Instance().TryGetQuenTask(id);
        if (row && row->ActivityId == pig && info->status != TaskStatus::None) tasks.push_back({row, info});
    }
    std::ranges::sort(tasks, {},
                      [](const PigTask& task) { return std::tuple(task.IsSaved(), task.Row->Id); });
    tasks_.Fill(std::move(tasks));
}

void PiggyBankPage::ShowTask(const PigTask& task, Kui::Component& row) const {
    const auto reward = (*task.Row->Reward)[0];
    row.Controller("status")->Select(task.IsSaved() ? "done" : "doing");
    row.Child("des")->SetText(Lang(task.Row->Des));
    row.Child("progress")->SetText(CommonTaskItem::ProgressText(*task.Info, *task.Row));
    row.Child<CommonItem>("reward")->InitCommonItem(reward->id, reward->num);
}

std::int64_t PiggyBankPage::Saved() const {
    std::int64_t saved = 0;
    for (const PigTask& task : tasks_.Data())
        if (task.IsSaved()) saved += (*task.Row->Reward)[0]->num;
    return saved;
}

Task<> PiggyBankPage::ShowTimeLeft() {
    co_await Here(GameGlobal::RaceModule()->C2S_GetSeasonId());
    const auto season =
        GameDataManager::Instance().SeasonTemplate.Get(GameGlobal::RaceModule()->SeasonRaceId);
    Part("remainingTime")->SetText("");
    if (!season) co_return;
    const Varnis::TimeSpan left =
        Varnis::DateTime::Parse(season->EndTime.View()) - Kavra::Data::Calendar::Here();
    if (left > Varnis::TimeSpan())
        Part("remainingTime")
            ->SetText(Lang("剩余时间: {0}天 {1:D2}时 {2:D2}分", left.Days(), left.Hours(), left.Minutes()));
}

Task<> PiggyBankPage::Open() {
    const auto pig = Pig();
    if (!pig) co_return FloatingTipsManager::Instance().Fire("活动已结束");
    if (Saved() < pig->Target) co_return FloatingTipsManager::Instance().Fire("储蓄不够");
    const auto activities = GameGlobal::ActivityModule();
    co_await Here(Pay(ProductOf(pig->Id), [=] { return activities->C2S_GetPiggyReward(pig->Id); }));
    co_await Here(Refresh());
}

}  // namespace Quen
