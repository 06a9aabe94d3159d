#include "app/ui/widgets/CommonTaskItem.h"

#include "framework/core/util/Format.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CommonTaskItem::Constructed() {
    rewards_.Begin(Child<Kui::List>("rewardList"),
                   [](const auto& item, CommonItem& cell) { cell.InitCommonItem(item->id, item->num); });
}

void CommonTaskItem::SetData(const Info& taskInfo) {
    const auto row = taskInfo ? GameDataManager::Instance().TaskTemplate.Get(taskInfo->id) : nullptr;
    if (!row) return;
    Child("title")->SetText(GameDataManager::Lang(row->Name));
    Child("content")->SetText(GameDataManager::Lang(row->Des));
    Child("progress")->SetText(ProgressText(*taskInfo, *row));
    // Without a state this is -1, and no page is selected.
    Controller("status")->Select(static_cast<int>(taskInfo->status) - 1);
    rewards_.Fill({row->Reward->begin(), row->Reward->end()});
}

std::string CommonTaskItem::ProgressText(const Kavra::Data::Info::TaskInfo& info,
                                         const Kavra::Data::Rows::QuenTask& row) {
    const bool hasProgress = info.process && info.process->Count() > 0;
    return Varnis::Format("({0}/{1})", hasProgress ? (*info.process)[0] : 0, (*row.Value2)[0]);
}

}  // namespace Quen
