#include "app/screens/shop/shop/AskFriendPage.h"

#include "app/core/Lang.h"
#include "app/core/Log.h"
#include "app/ui/Utilities.h"
#include "app/ui/widgets/CommonDialogBg.h"
#include "app/ui/widgets/CommonItem.h"

namespace Quen {

void AskFriendPage::OnAwake() {
    Part("askBtn")->SetVisible(false);
    OnTap("findBtn", [this] {
        const std::string name = Part("friendInputTxt/content")->Text();
        if (name.find_first_not_of(' ') == std::string::npos) Log().Error("输入的玩家名称为空");
    });
    OnEnter("friendInputTxt/content", "findBtn");
}

void AskFriendPage::Open(const Goods& goods, int count) {
    if (!goods) return;
    const auto item = Kavra::Data::GameDataManager::Instance().GetItemDetail(goods->ItemID);
    const auto& price = (*goods->cost)[0];
    Part<CommonDialogBg>("bg")->SetTitle(Lang(item->Name));
    Part<CommonItem>("reward_item")->InitCommonItem(goods->ItemID, count);
    Part<CommonItem>("reward_item")->SetNameVisible(false);
    Part("cost_item")->SetIcon(Utilities::GetItemIconUrl(price->id));
    Part("cost_item")->SetText(std::to_string(count * price->num));
    Show();
}

}  // namespace Quen
