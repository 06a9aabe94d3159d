/*
 * Runs a column of text tabs with a title and a way back. InitComp stores the names and callbacks
 * and fills the list, whose render callback reads the names by index. A tap reaches ItemSelect
 * only if it chooses another tab, while a direct call to ItemSelect runs the callback even for the
 * current one.
 */
#include "app/ui/widgets/CommonLeftTab.h"

#include "framework/uikit/nodes/Root.h"

namespace Quen {

void CommonLeftTab::Constructed() {
    gList_ = Child<Kui::List>("sortList");
    gList_->OnRender().Add([this](int index, const Kui::Ref<Kui::Component>& row) {
        row->SetText(tabNames_.at(static_cast<std::size_t>(index)));
    });
    gList_->On(Kui::Events::RowClick).Add<&CommonLeftTab::OnItemClick>(this);
    Child("backBtn")->OnClick().Add<&CommonLeftTab::OnBack>(this);
    On(Kui::Events::StageEntered).Add<&CommonLeftTab::OnShowAni>(this);
}

void CommonLeftTab::InitComp(std::string title, std::vector<std::string> tabNames,
                             std::function<void()> backBtnAction, Select selectTabAction, int selectIndex,
                             bool isInit) {
    Child("titleTxt")->SetText(std::move(title));
    backBtnAction_ = std::move(backBtnAction);
    // Title and way back are already replaced here; earlier tabs and their callback stay.
    if (tabNames.empty()) return;
    tabNames_ = std::move(tabNames);
    selectTabAction_ = std::move(selectTabAction);
    // The names must be in place by now, since rendering a row reads them and `at` throws for an
    // index beyond them.
    gList_->SetCount(static_cast<int>(tabNames_.size()));
    selectIndex_ = selectIndex;
    gList_->Select(selectIndex);
    if (isInit && selectTabAction_) selectTabAction_(selectIndex);
}

void CommonLeftTab::ItemSelect(int index) {
    selectIndex_ = index;
    gList_->Select(index);
    if (selectTabAction_) selectTabAction_(index);
}

void CommonLeftTab::OnItemClick() {
    // The list has already moved its selection at a tap, so selectIndex_ is what still tells the
    // former tab.
    if (gList_->Selected() != selectIndex_) ItemSelect(gList_->Selected());
}

void CommonLeftTab::OnBack() {
    if (backBtnAction_) backBtnAction_();
}

void CommonLeftTab::OnShowAni() {
    constexpr double kStep = 0.08;
    for (int i = 0; i < gList_->Count(); ++i) {
        const auto row = gList_->RowAt(i);
        const auto title = row->Child("title");
        // Each title stays invisible until its row's turn, 0.08 seconds after the one before: row
        // 0 starts at 0, row 2 at 0.16. Otherwise the later titles would be seen before their
        // transition plays.
        title->SetAlpha(0);
        Kui::Root::Current()
            .Tweens()
            .Call(kStep * i,
                  [title, enter = row->Transition("t0")] {
                      title->SetAlpha(1);
                      enter->Play();
                  })
            .SetTarget(row);
    }
}

}  // namespace Quen
