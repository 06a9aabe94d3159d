#include "app/ui/widgets/CommonTopRightBar.h"

#include "app/core/UITag.h"
#include "app/ui/UIManager.h"

namespace Quen {

void CommonTopRightBar::Constructed() {
    coinBar_ = Child<CommonTopCoinBar>("coin_bar");
    Child("btn_email")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Email); });
    Child("btn_setting")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Setting); });
}

}  // namespace Quen
