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
    const bool hasProgress = taskInfo->process && taskInfo->process->Count() > 0;
    Child("title")->SetText(GameDataManager::Lang(row->Name));
    Child("content")->SetText(GameDataManager::Lang(row->Des));
    Child("progress")
        ->SetText(Varnis::Format("({0}/{1})", hasProgress ? (*taskInfo->process)[0] : 0, (*row->Value2)[0]));
    // Without a state this is -1, and no page is selected.
    Controller("status")->Select(static_cast<int>(taskInfo->status) - 1);
    rewards_.Fill({row->Reward->begin(), row->Reward->end()});
}

}  // namespace Quen
