#include "app/screens/shop/welfare/MonthCardPage.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/ActivityModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::Proto::ActivityStatus;

void MonthCardPage::OnAwake() {
    OnTap("btn_buy", [this] { return BuyOrTake(); });
}

Varnis::Task<> MonthCardPage::Refresh() {
    const auto graph = Part<Kui::Graph>("effect");
    if (!Effect(graph).Graph()) PlayEffect(graph, "活动/特邀嘉宾/进入特邀嘉宾界面");
    const auto activities = GameGlobal::ActivityModule();
    const auto card = activities->GetNowMonthCardActivity();
    if (!card) co_return;
    const bool isBought = card->Status == ActivityStatus::completely;
    SetPage("type", !isBought ? "buy" : activities->HasMonthCardGift() ? "ready" : "taken");
    // The clock of this machine may be ahead of the server's.
    Part("dayNum")->SetText(Lang("剩余{0}天", std::max(activities->GetCardRemainDay(), 0)));
    ShowRewards(card->TemplateId);
}

void MonthCardPage::ShowRewards(std::int32_t card) {
    constexpr int kDays = 30;
    const GameDataManager& tables = GameDataManager::Instance();
    const auto atOnce = (*tables.MonthCardTemplate.Get(card)->Reward)[0];
    const auto task = tables.TryGetQuenTask((*tables.GetActivityTaskOpen(card, 1)->Tasks)[0]);
    const auto eachDay = (*task->Reward)[0];
    const std::string name = Lang(tables.GetItemDetail(eachDay->id)->Name);
    Part("RewardDes")->SetText(Lang("累计可获得{0}{1}", atOnce->num + kDays * eachDay->num, name));
    for (const auto& [cell, item] : {std::pair("ImmediateItem", atOnce), {"EveryDayItem", eachDay}}) {
        Part<CommonItem>(cell)->InitCommonItem(item->id, item->num);
        Part<CommonItem>(cell)->SetNameVisible(false);
    }
    const int page = View()->Controller("type")->Selected();
    Part("btn_buy")->SetText(page == 0   ? Lang("¥{0} 成为嘉宾", ProductOf(card)->Value)
                             : page == 1 ? Lang("领取今天的{0}", name)
                                         : Lang("明天再来"));
}

Varnis::Task<> MonthCardPage::BuyOrTake() {
    const auto activities = GameGlobal::ActivityModule();
    const auto card = activities->GetNowMonthCardActivity();
    if (!card) co_return FloatingTipsManager::Instance().Fire("活动已结束");
    const std::int32_t id = card->TemplateId;
    if (card->Status != ActivityStatus::completely)
        co_await Here(Pay(ProductOf(id), [=] { return activities->C2S_BuyMonthCard(id); }));
    else if (activities->HasMonthCardGift())
        co_await Here(activities->C2S_GetMonthCardTaskReward(id));
    else
        FloatingTipsManager::Instance().Fire("已经领取过了,请明天再来吧");
    co_await Here(Refresh());
}

}  // namespace Quen
