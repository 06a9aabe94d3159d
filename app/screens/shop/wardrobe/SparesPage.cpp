#include "app/screens/shop/wardrobe/SparesPage.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/ui/Utilities.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/AddReduceProgress.h"
#include "app/ui/widgets/CommonItem.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Varnis::Ref;

void SparesPage::OnAwake() {
    stacks_.Begin(Part<Kui::List>("avatar_list"),
                  [this](const Stack& stack, Kui::Component& row) { ShowStack(stack, row); });
    OnTap("btn_all_select", [this] { ChooseAll(); });
    OnTap("btn_ok", [this] { return TakeApart(); });
    OnEvent(ClientEvents::Items, [this](const auto&) { ListStacks(); });
}

Varnis::Task<> SparesPage::Refresh() {
    chosen_.Clear();
    ListStacks();
    co_return;
}

void SparesPage::ListStacks() {
    std::vector<Stack> stacks;
    const GameDataManager& tables = GameDataManager::Instance();
    for (const Stack& stack : GameGlobal::BagModule()->GetBag()->Values()) {
        const auto row = tables.GetItemDetail(stack->template_id);
        if (stack->num > 1 && row && row->price && row->price->Count() > 0 &&
            tables.GetAvatarTemplate(static_cast<std::uint32_t>(stack->template_id)))
            stacks.push_back(stack);
    }
    // A stack may have become smaller, and its chosen number with it.
    Varnis::HashMap<Varnis::Text, std::int64_t> chosen;
    for (const Stack& stack : stacks)
        if (const std::int64_t count = std::min(chosen_.Get(stack->uuid), stack->num - 1); count > 0)
            chosen.Put(stack->uuid, count);
    chosen_ = std::move(chosen);
    SetPage("isEmpty", stacks.empty() ? "none" : "some");
    stacks_.Fill(std::move(stacks));
    ShowSum();
}

void SparesPage::ShowStack(const Stack& stack, Kui::Component& row) {
    const std::int64_t most = stack->num - 1, count = chosen_.Get(stack->uuid);
    const auto stepper = row.Child<AddReduceProgress>("n13");
    Varnis::Subscription& steps = steppers_[row.Number()];
    steps = {};  // the row may have shown another stack
    stepper->MaxNum = most;
    stepper->SetNum(count);
    steps = stepper->On(AddReduceProgress::OnNumChange)
                .Subscribe([this, stack](const Ref<Kui::EventContext>& step) {
                    Choose(stack, std::any_cast<std::int64_t>(step->Value()));
                });
    stepper->Child<Kui::Button>("reduceBtn")->SetEnabled(count > 0);
    stepper->Child<Kui::Button>("addBtn")->SetEnabled(count < most);
    const auto check = row.Child<Kui::Button>("btn_all_select");
    check->SetSelected(count > 0);
    OnTap(check, [this, stack, count] { Choose(stack, count > 0 ? 0 : 1); });
    const auto all = row.Child<Kui::Button>("n14");
    all->SetEnabled(count < most);
    OnTap(all, [this, stack, most] { Choose(stack, most); });
    const auto item = row.Child<CommonItem>("item");
    item->InitCommonItem(stack->template_id, stack->num);
    item->SetNameVisible(false);
    row.Child("itemName")->SetText(Lang(GameDataManager::Instance().GetItemDetail(stack->template_id)->Name));
    row.Child("ower_num")->SetText(Lang("拥有：{0}", stack->num));
}

void SparesPage::Choose(const Stack& stack, std::int64_t count) {
    if (count > 0)
        chosen_.Put(stack->uuid, count);
    else
        chosen_.Remove(stack->uuid);
    stacks_.ShowAgain();
    ShowSum();
}

// Stacks with a chosen number keep it.
void SparesPage::ChooseAll() {
    if (Part<Kui::Button>("btn_all_select")->IsSelected()) {
        for (const Stack& stack : stacks_.Data())
            if (!chosen_.ContainsKey(stack->uuid)) chosen_.Put(stack->uuid, stack->num - 1);
    } else {
        chosen_.Clear();
    }
    stacks_.ShowAgain();
    ShowSum();
}

void SparesPage::ShowSum() {
    yield_ = Kavra::Data::Items::kFragments;
    sum_ = 0;
    for (const Stack& stack : stacks_.Data()) {
        const auto& price = (*GameDataManager::Instance().GetItemDetail(stack->template_id)->price)[0];
        const std::int64_t count = chosen_.Get(stack->uuid);
        if (count > 0) yield_ = price->id;
        sum_ += count * price->num;
    }
    const auto reward = Part("reward_item");
    reward->SetIcon(Utilities::GetItemIconUrl(yield_));
    reward->SetText(std::to_string(sum_));
    Part<Kui::Button>("btn_all_select")
        ->SetSelected(chosen_.Count() > 0 && chosen_.Count() == std::ssize(stacks_.Data()));
}

Varnis::Task<> SparesPage::TakeApart() {
    if (chosen_.Count() == 0) co_return FloatingTipsManager::Instance().Fire("请选择分解的时装");
    const auto pieces = Varnis::MakeRef<Varnis::HashMap<Varnis::Text, std::int64_t>>(chosen_);
    if (!co_await Ask(Lang("分解获得{0}，是否确定分解？？", Utilities::GetItemCountStr(yield_, sum_))))
        co_return;
    const auto reply = co_await Here(GameGlobal::BagModule()->C2S_DecomposeItem(pieces));
    if (reply.IsSuccess()) Hide();
}

}  // namespace Quen
