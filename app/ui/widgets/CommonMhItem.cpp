#include "app/ui/widgets/CommonMhItem.h"

#include "app/ui/Utilities.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CommonMhItem::Constructed() {
    num_ = Child("num");
    icon_ = Child<Kui::Loader>("icon");
    nameTxt_ = Child("nameTxt");
    costItem_ = Child<CommonItem>("cost_item");
    showOwnerFlag_ = Controller("showOwnerFlag");
    showPrice_ = Controller("showPrice");
}

void CommonMhItem::InitComp(std::int32_t tempId, std::int64_t num, const Varnis::Ref<Item>& costItem) {
    const auto row = GameDataManager::Instance().GetItemDetail(tempId);
    if (!row) return;
    nameTxt_->SetText(GameDataManager::Lang(row->Name));
    icon_->SetIcon(Utilities::GetItemIconUrl(row));
    SetNum(std::to_string(num));
    if (costItem) costItem_->InitCommonItem(costItem->id, costItem->num);
    Controller("showQuality")->Select(row->Quality);
}

}  // namespace Quen
