/*
 * Runs a column of tabs with pictures, drawn from a stored vector through the list's render
 * callback. InitComp sets tabs, callback and selection together; RefreshItem replaces only the
 * tabs and calls nobody. Taps on another tab go through ItemSelect, which records the index before
 * it runs the callback.
 */
#include "app/ui/widgets/CommonLeftTabNew.h"

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"

namespace Quen {

void CommonLeftTabNew::Constructed() {
    gList_ = Child<Kui::List>("sortList");
    gList_->OnRender().Add(
        [this](int index, const Kui::Ref<Kui::Component>& row) { RenderListItem(index, row); });
    gList_->On(Kui::Events::RowClick).Add<&CommonLeftTabNew::OnItemClick>(this);
}

void CommonLeftTabNew::InitComp(std::vector<LeftTabItemData> tabDatas, Select selectTabAction,
                                int selectIndex, bool isInit) {
    // An empty vector keeps the earlier tabs, callback and selection.
    if (tabDatas.empty()) return;
    selectTabAction_ = std::move(selectTabAction);
    // The rows come before the selection, which refers to one of them.
    RefreshItem(std::move(tabDatas));
    selectIndex_ = selectIndex;
    gList_->Select(selectIndex);
    if (isInit && selectTabAction_) selectTabAction_(selectIndex);
}

void CommonLeftTabNew::RefreshItem(std::vector<LeftTabItemData> tabDatas) {
    // Stored before SetCount, because rendering reads the tabs by index.
    tabDatas_ = std::move(tabDatas);
    gList_->SetCount(static_cast<int>(tabDatas_.size()));
}

void CommonLeftTabNew::RenderListItem(int index, const Kui::Ref<Kui::Component>& row) {
    const LeftTabItemData& tab = tabDatas_.at(static_cast<std::size_t>(index));
    row->Child("selTitleTxt")->SetText(tab.TitleName);
    row->Child("titleTxt")->SetText(tab.TitleName);
    row->Child("selIconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, tab.TitleIcon));
    if (!tab.TitleBg.empty())
        row->Child("bgLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, tab.TitleBg));
    // A hidden tab keeps its index: with the second of three hidden, the third still reports 2.
    // Visibility is set both ways, so a row that was hidden can appear again.
    row->SetVisible(!tab.IsHide);
}

void CommonLeftTabNew::ItemSelect(int index) {
    selectIndex_ = index;
    gList_->Select(index);
    if (selectTabAction_) selectTabAction_(index);
}

void CommonLeftTabNew::OnItemClick() {
    if (gList_->Selected() != selectIndex_) ItemSelect(gList_->Selected());
}

}  // namespace Quen
