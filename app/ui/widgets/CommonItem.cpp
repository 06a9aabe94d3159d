/*
 * Shows an item with either a fixed count or the player's own. Both Init methods first end any
 * earlier following, then store the id and the needed number, and fill the parts from the item's
 * table row. When following is on, item notifications change only the count. Parts that the cell's
 * source lacks stay null, and each use checks for that.
 */
#include "app/ui/widgets/CommonItem.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CommonItem::Constructed() {
    icon_ = TryChild<Kui::Loader>("icon");
    numText_ = TryChild("title");
    quality_ = TryChild<Kui::Loader>("quality");
    name_ = TryChild("name");
    effect_ = TryChild<CommonEffect>("effect");
}

void CommonItem::InitCommonItem(std::int32_t tmpID, std::int64_t num) {
    // A cell that followed the player's count before would otherwise overwrite the fixed number at
    // the next notification.
    client_.Stop();
    tmpID_ = tmpID;
    needNumValue_ = 0;
    FillByTemplateID();
    SetNumText(num);
}

void CommonItem::InitSelf(std::int32_t tmpID, std::int64_t needNumValue, bool isAutoData) {
    client_.Stop();
    tmpID_ = tmpID;
    // Must be set before SetNumText, which writes it behind the slash.
    needNumValue_ = needNumValue;
    if (isAutoData) client_.Register<&CommonItem::OnItemChanged>(ClientEvents::Items, this);
    const auto owned = GameGlobal::BagModule()->GetItemByTemplateID(tmpID);
    // An item that the bag does not hold counts as 0.
    SetNumText(owned ? owned->Count : 0);
    FillByTemplateID();
}

void CommonItem::OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify) {
    // Notifications list items of different kinds, so each entry is compared; if several match,
    // the last one counts.
    for (const auto& item : *notify->items)
        if (item->template_id == tmpID_) SetNumText(item->num);
}

void CommonItem::FillByTemplateID() {
    const auto row = GameDataManager::Instance().GetItemDetail(tmpID_);
    if (!row) return;
    if (icon_) icon_->SetIcon(Utilities::GetItemIconUrl(row));
    if (quality_)
        quality_->SetIcon(Utilities::GetItemUrl(UITag::Common, "icon_bg" + std::to_string(row->Quality)));
    if (name_) name_->SetText(GameDataManager::Lang(row->Name));
}

void CommonItem::SetNumText(std::int64_t num) {
    num_ = num;
    if (!numText_) return;
    // A count of 3 with 20 needed gives "3/20"; with 0 needed it gives "3".
    numText_->SetText(std::to_string(num) + (needNumValue_ != 0 ? "/" + std::to_string(needNumValue_) : ""));
}

void CommonItem::SetNameVisible(bool isVisible) {
    if (name_) name_->SetVisible(isVisible);
}

void CommonItem::SetNumTextVisible(bool isVisible) {
    if (numText_) numText_->SetVisible(isVisible);
}

void CommonItem::PlayEffect() {
    constexpr std::int32_t kCommonQualities = 3;
    if (!effect_) return;
    const auto row = GameDataManager::Instance().GetItemDetail(tmpID_);
    // Qualities from 4 up shine. For lower ones and unknown items the effect is stopped, since a
    // cell that is used again may still shine for its former item.
    if (row && row->Quality > kCommonQualities)
        static_cast<void>(effect_->LoadEffect("vfx/ui/商城/结算/商城获得_道具框_品质", true));
    else
        effect_->Stop();
}

}  // namespace Quen
