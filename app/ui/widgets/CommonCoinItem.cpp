/*
 * Shows a currency's picture and amount. SetItemDetail passes the owned item on to the other
 * setters, which can also be called alone to change one part, and the add button opens the welfare
 * window.
 */
#include "app/ui/widgets/CommonCoinItem.h"

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "app/ui/WelfareWndArgs.h"
#include "app/ui/content/UiExtensions.h"
#include "framework/core/util/Format.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

void CommonCoinItem::Constructed() {
    iconLoader_ = Child<Kui::Loader>("icon");
    countText_ = Child("count");
    btnAdd_ = Child<Kui::Button>("btn_add");
    btnAdd_->OnClick().Add(
        [] { UIManager::Instance().OpenUI(UITag::Welfare, Varnis::MakeRef<WelfareWndArgs>()); });
}

void CommonCoinItem::SetItemDetail(const OwnedItem& detail) {
    itemDetail_ = detail;
    // A null item is remembered, but picture, count and button stay as they were.
    if (!detail) return;
    SetShowAdd(detail->TemplateID == Kavra::Data::Items::kDiamonds);
    SetIcon(Utilities::GetItemIconUrl(detail->Template));
    SetCount(detail->Count);
}

void CommonCoinItem::SetCount(std::int64_t count) {
    count_ = count;
    // The formatter is placed inside a format item: "#,##0" becomes "{0:#,##0}", which writes
    // 1234567 as 1,234,567.
    countText_->SetText(CountFormatter.empty() ? std::to_string(count)
                                               : Varnis::Format("{0:" + CountFormatter + "}", count));
}

void CommonCoinItem::SetShowAdd(bool shows) {
    showAdd_ = shows;
    Controller("show_add")->Select(shows ? 1 : 0);
}

void CommonCoinItem::SetShowMax(bool shows) {
    // Show and Hide run only on a real change, so a repeated call does not start them again.
    if (shows == showMax_) return;
    showMax_ = shows;
    const auto group = Child<Kui::Group>("max");
    if (shows)
        UiExtensions::Show(group, *this);
    else
        UiExtensions::Hide(group, *this);
}

}  // namespace Quen
