#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/uikit/lists/List.h"

namespace Quen {

// Tabs at the left edge, below a title and the way back.
class CommonLeftTab : public Kui::Component {
public:
    using Select = std::function<void(int)>;

    // `selectTabAction` hears of each other tab that is chosen, and with `isInit` of the first one at once.
    // Without tabs there is only the title. Called again, the last actions count.
    void InitComp(std::string title, std::vector<std::string> tabNames, std::function<void()> backBtnAction,
                  Select selectTabAction, int selectIndex, bool isInit);
    void ItemSelect(int index);

protected:
    void Constructed() override;

private:
    void OnItemClick();
    void OnBack();
    // One after another, whenever the bar comes on the stage.
    void OnShowAni();

    Kui::Ref<Kui::List> gList_;
    std::vector<std::string> tabNames_;
    std::function<void()> backBtnAction_;
    Select selectTabAction_;
    int selectIndex_ = 1;
};

}  // namespace Quen
