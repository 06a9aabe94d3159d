#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/uikit/lists/List.h"

namespace Quen {

// A tab of CommonLeftTabNew. Pictures are items of "CommonPackage".
struct LeftTabItemData {
    std::string TitleName = {};
    std::string TitleIcon = {};
    bool IsHide = false;
    std::string TitleBg = {};  // empty keeps the tab's own
};

// Tabs at the left edge, with pictures:
//
//     tabs->InitComp({{"签到", "icon/calendar"}, {"任务", "icon/tasks"}}, [this](int tab) { Show(tab); }, 0,
//     true);
class CommonLeftTabNew : public Kui::Component {
public:
    using Select = std::function<void(int)>;

    // `selectTabAction` is called with the index when another tab is chosen, and with `isInit` also at once
    // for `selectIndex`. If there are no tabs, nothing changes.
    void InitComp(std::vector<LeftTabItemData> tabDatas, Select selectTabAction, int selectIndex,
                  bool isInit);
    void RefreshItem(std::vector<LeftTabItemData> tabDatas);
    void ItemSelect(int index);
    Kui::Ref<Kui::Component> GetTabChildAt(int index) const { return gList_->RowAt(index); }

protected:
    void Constructed() override;

private:
    void RenderListItem(int index, const Kui::Ref<Kui::Component>& row);
    void OnItemClick();

    Kui::Ref<Kui::List> gList_;
    std::vector<LeftTabItemData> tabDatas_;
    Select selectTabAction_;
    int selectIndex_ = 0;
};

}  // namespace Quen
