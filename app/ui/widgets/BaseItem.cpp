/*
 * Fills an item cell from two independent sources: a table row gives picture and quality, an owned
 * item gives quality and count. Neither replaces what only the other sets, so a cell that needs
 * picture and count takes both calls.
 */
#include "app/ui/widgets/BaseItem.h"

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

void BaseItem::Constructed() {
    count_ = Child("count");
    quality_ = Child<Kui::Loader>("quality");
    icon_ = Child<Kui::Loader>("icon");
}

void BaseItem::SetItemInfo(const Row& row) {
    itemInfo_ = row;
    // Changes the picture only; Quality() keeps the value of the last SetQuality.
    quality_->SetIcon(Utilities::GetItemUrl(UITag::Common, GetQualityUrl(row->Quality)));
    icon_->SetIcon(Utilities::GetItemIconUrl(row));
}

void BaseItem::SetDetail(const OwnedItem& detail) {
    detail_ = detail;
    SetQuality(detail->Template->Quality);
    SetCount(detail->Count);
}

void BaseItem::SetCount(std::int64_t count) {
    num_ = count;
    ChangeCount(count);
}

void BaseItem::ChangeCount(std::int64_t value) {
    count_->SetText(std::to_string(value));
}

void BaseItem::SetQuality(std::int32_t quality) {
    itemQuality_ = quality;
    quality_->SetIcon("ui://CommonPackage/common_icon_bg" + std::to_string(quality));
}

std::string BaseItem::GetQualityUrl(std::int32_t quality) {
    constexpr std::int32_t kHighest = 5;
    // Anything outside 1 to 5 falls back to picture 0: 3 gives "icon_bg3", 6 gives "icon_bg0".
    return "icon_bg" + std::to_string(quality >= 1 && quality <= kHighest ? quality : 0);
}

}  // namespace Quen
