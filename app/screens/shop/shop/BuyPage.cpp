#include "app/screens/shop/shop/BuyPage.h"

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonDialogBg.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/BagModule.h"
#include "client/modules/StoreModule.h"

namespace Quen {

void BuyPage::OnAwake() {
    count_ = Part<AddReduceProgress>("count");
    count_->On(AddReduceProgress::OnNumChange).Add<&BuyPage::ShowCount>(this);
    OnTap("addTenBtn", [this] { count_->SetNum(std::min(Count() + 10, count_->MaxNum)); });
    OnTap("btn_ok", [this] { Agree(); });
}

Varnis::Task<int> BuyPage::Ask(Goods goods) {
    Answer(0);
    goods_ = std::move(goods);
    if (!GameGlobal::StoreModule()->Restrictions->ContainsKey(goods_->Id))
        return Varnis::Task<int>::FromResult(0);
    const auto answer = answer_.emplace().GetTask();
    Show();
    return answer;
}

Varnis::Task<> BuyPage::Refresh() {
    const auto item = Kavra::Data::GameDataManager::Instance().GetItemDetail(goods_->ItemID);
    Part<CommonDialogBg>("CommonDialogBg")->SetTitle(Lang(item->Name));
    Part<CommonItem>("sell_item")->InitCommonItem(item->Id, 1);
    Part<CommonItem>("sell_item")->SetNameVisible(false);
    Part("giftDesTxt")->SetText(Lang(item->Des));
    ShowLimit();
    count_->SetNum(count_->MaxNum > 0 ? 1 : 0);
    co_return;
}

void BuyPage::ShowLimit() {
    if (!IsHere()) return;
    const auto limit = GameGlobal::StoreModule()->Restrictions->Get(goods_->Id);
    if (!limit) return Answer(0);  // sold no more
    Part("giftOwnerTxt")
        ->SetText(Lang("已拥有{0}", GameGlobal::BagModule()->GetItemAmountByTemplateID(goods_->ItemID)));
    count_->MaxNum = std::max(limit->max - limit->val, 0);
    Part("giftLimitTxt")->SetText(Lang("限购 {0}/{1}", count_->MaxNum, limit->max));
    Part("addTenBtn")->SetVisible(count_->MaxNum > 10);
    count_->SetNum(std::min(Count(), count_->MaxNum));
    ShowCount();
}

void BuyPage::ShowCount() {
    const auto& price = (*goods_->cost)[0];
    Part<CommonItem>("sell_item")->SetNumText(Count());
    Part("cost_item")->SetIcon(Utilities::GetItemIconUrl(price->id));
    Part("cost_item")->SetText(std::to_string(Count() * price->num));
    count_->Child<Kui::Button>("reduceBtn")->SetEnabled(Count() > 1);
    count_->Child<Kui::Button>("addBtn")->SetEnabled(Count() < count_->MaxNum);
}

void BuyPage::Agree() {
    if (Count() == 0) return FloatingTipsManager::Instance().Fire("购买次数不能为0");
    Answer(static_cast<int>(Count()));
}

// Only the first answer counts. The caller goes on after the page has closed.
void BuyPage::Answer(int count) {
    const auto answer = std::exchange(answer_, std::nullopt);
    if (!answer) return;
    Hide();
    answer->TrySetResult(count);
}

}  // namespace Quen
