#include "app/screens/progress/OwnTasks.h"

#include <algorithm>
#include <charconv>
#include <tuple>

#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/RoleInfoArg.h"
#include "app/ui/UIManager.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/CharacterModule.h"
#include "client/modules/TaskModule.h"
#include "framework/core/collections/ArrayOf.h"
#include "framework/uikit/lists/List.h"

namespace Quen::OwnTasks {

using Kavra::Data::Info::TaskStatus;
using Kavra::Data::Rows::QuenTask;

std::vector<Row> Where(const std::function<bool(const QuenTask&)>& condition) {
    std::vector<Row> rows;
    for (const auto& [id, row] : Kavra::Data::GameDataManager::Instance().TaskTemplate)
        if (condition(*row)) rows.push_back(row);
    std::ranges::sort(rows, {}, [](const Row& row) {
        const TaskStatus status = StatusOf(row->Id);
        return std::tuple(status == kTaken, -static_cast<int>(status), row->Id);
    });
    return rows;
}

TaskStatus StatusOf(std::int32_t task) {
    const auto info = GameGlobal::TaskModule()->GetTaskInfo(task);
    return info ? info->status : TaskStatus::None;
}

std::int64_t ProgressOf(std::int32_t task) {
    const auto info = GameGlobal::TaskModule()->GetTaskInfo(task);
    return info && info->process && info->process->Count() > 0 ? (*info->process)[0] : 0;
}

std::int64_t GoalOf(const QuenTask& row) {
    return (*row.Value2)[0];
}

std::string ProgressText(const QuenTask& row) {
    return std::to_string(ProgressOf(row.Id)) + "/" + std::to_string(GoalOf(row));
}

std::optional<UITag> PlaceFor(const Kavra::Data::Rows::QuenTask& row) {
    const std::string_view text = row.Goto.View();
    int tag = 0;
    if (std::from_chars(text.data(), text.data() + text.size(), tag).ec != std::errc()) return std::nullopt;
    return static_cast<UITag>(tag);
}

void GoTo(UITag place) {
    if (place != UITag::RoleInfo) return UIManager::Instance().OpenUI(place);
    // Tasks lead to the profile for the skills in it.
    const auto args = Varnis::MakeRef<RoleInfoArg>();
    args->uuid = std::string(GameGlobal::CharacterModule()->GetUuid());
    args->beginsWithSkills = true;
    UIManager::Instance().OpenUI(place, args);
}

void ShowRewards(const QuenTask& row, const Kui::Component& view) {
    const auto list = view.Child<Kui::List>("rewards");
    list->SetCount(row.Reward->Count());
    const auto& tables = Kavra::Data::GameDataManager::Instance();
    for (int i = 0; i < list->Count(); ++i) {
        const auto& reward = *(*row.Reward)[i];
        auto item = tables.GetItemDetail(reward.id);
        // A reward may also be a flag, which has an item to show.
        if (const auto flag = item ? nullptr : tables.TryGetFlag(reward.id))
            item = tables.GetItemDetail(flag->FlagItemId);
        const auto cell = list->RowAt(i).Cast<CommonItem>();
        cell->SetVisible(item != nullptr);
        if (item) cell->InitCommonItem(item->Id, reward.num);
        cell->SetNameVisible(false);
    }
}

Varnis::Task<bool> Take(std::vector<Row> rows) {
    std::vector<std::int32_t> ready;
    for (const Row& row : rows)
        if (StatusOf(row->Id) == kReady) ready.push_back(row->Id);
    if (ready.empty()) {
        FloatingTipsManager::Instance().Fire("暂无可领取的奖励");
        co_return false;
    }
    const auto module = GameGlobal::TaskModule();
    if (co_await module->ClaimRewards(Varnis::ArrayOf(ready))) co_return true;
    co_await module->GetMuiTaskInfo();
    co_return false;
}

void Cheer(const CommonRoleModel& figure) {
    const bool isGirl = GameGlobal::CharacterModule()->GetAvatarInfo()->Sex == 0;
    figure.CrossFade(isGirl ? "ShowWinFemale" : "ShowWinMale", [&figure] { figure.CrossFade("f_idle"); });
}

}  // namespace Quen::OwnTasks
