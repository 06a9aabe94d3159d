#include "app/ui/widgets/CommonTaskItem.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CommonTaskItem::Constructed() {
    title_ = Child("title");
    content_ = Child("content");
    progress_ = Child("progress");
    statusController_ = Controller("status");
    rewards_.Begin(Child<Kui::List>("rewardList"),
                   [](const auto& item, CommonItem& cell) { cell.InitCommonItem(item->id, item->num); });
    Child("claimBtn")->OnClick().Add<&CommonTaskItem::OnClaim>(this);
}

void CommonTaskItem::SetData(const Info& taskInfo, std::function<void(std::int32_t)> onClaimClick) {
    if (!taskInfo) return;
    const Row row = GameDataManager::Instance().TaskTemplate.Get(taskInfo->id);
    if (!row) return;
    taskInfo_ = taskInfo;
    taskTemplate_ = row;
    onClaimClick_ = std::move(onClaimClick);
    title_->SetText(GameDataManager::Lang(row->Name));
    SetContent(GameDataManager::Lang(row->Des));
    // A task without a state shows no page.
    statusController_->Select(static_cast<int>(taskInfo->status) - 1);
    rewards_.Fill({row->Reward->begin(), row->Reward->end()});
}

void CommonTaskItem::OnClaim() {
    // It may fill this row anew.
    const auto call = onClaimClick_;
    if (call) call(taskInfo_->id);
}

}  // namespace Quen
