#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/uikit/lists/List.h"

namespace Quen {

// Tabs at the left edge, below a title and a button that leads back.
class CommonLeftTab : public Kui::Component {
public:
    using Select = std::function<void(int)>;

    // `selectTabAction` is called with the index when another tab is chosen, and with `isInit` also at once
    // for `selectIndex`. If there are no tabs, only the title and the way back are set.
    void InitComp(std::string title, std::vector<std::string> tabNames, std::function<void()> backBtnAction,
                  Select selectTabAction, int selectIndex, bool isInit);
    void ItemSelect(int index);

protected:
    void Constructed() override;

private:
    void OnItemClick();
    void OnBack();
    // The tabs appear one after another whenever the bar enters the stage.
    void OnShowAni();

    Kui::Ref<Kui::List> gList_;
    std::vector<std::string> tabNames_;
    std::function<void()> backBtnAction_;
    Select selectTabAction_;
    int selectIndex_ = 1;
};

}  // namespace Quen
