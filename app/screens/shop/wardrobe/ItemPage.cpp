#include "app/screens/shop/wardrobe/ItemPage.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/screens/shop/wardrobe/OwnThings.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/PlayerNames.h"
#include "app/ui/tips/FloatingTipsManager.h"

namespace Quen {

using Kavra::Client::Modules::BagModule;
using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;

void ItemPage::OnAwake() {
    const auto kinds = Part<Kui::List>("sort_list");
    kinds->Select(0);
    kinds->On(Kui::Events::RowClick).Add<&ItemPage::ListStacks>(this);
    stacks_.Begin(
        Part<Kui::List>("item_list"),
        [](const Stack& stack, CommonMhItem& cell) {
            cell.Controller("isNull")->Select(stack ? "filled" : "empty");
            cell.SetTouchable(stack != nullptr);
            if (!stack) return;
            cell.InitComp(stack->template_id, 0);
            cell.SetNum("x" + std::to_string(stack->num));
        },
        [this] { Choose(); });
    inside_.Begin(Part<Kui::List>("reward_list"), [](const auto& item, CommonItem& cell) {
        cell.InitCommonItem(item.first, item.second);
        cell.SetNameVisible(false);
    });
    OnTap("btn_use", [this] { return Use(); });
    OnEvent(ClientEvents::Items, [this](const auto&) { ListStacks(); });
}

Varnis::Task<> ItemPage::Refresh() {
    ListStacks();
    co_return;
}

void ItemPage::ListStacks() {
    const auto kind =
        static_cast<std::int32_t>(AreGifts() ? ItemDetailTypeEnum::GiftBag : ItemDetailTypeEnum::Item);
    const Stack* const chosen = stacks_.Chosen();
    const Varnis::Text uuid = chosen && *chosen ? (*chosen)->uuid : Varnis::Text();
    std::vector<Stack> stacks;
    std::vector<std::int32_t> items;
    int place = 0;  // index of the stack that was chosen before, or of the first one
    const auto bag = GameGlobal::BagModule();
    for (const auto& part : {bag->GetBag(), bag->GetVirtualBag()}) {
        for (const Stack& stack : part->Values()) {
            const auto row = GameDataManager::Instance().GetItemDetail(stack->template_id);
            if (stack->num < 1 || !row || row->Type != kind) continue;
            if (stack->uuid == uuid) place = static_cast<int>(stacks.size());
            stacks.push_back(stack);
            items.push_back(stack->template_id);
        }
    }
    OwnThings::MarkAsSeen(items);
    if (stacks.empty()) place = -1;
    CommonMhItem::FillUp(stacks);
    stacks_.Fill(std::move(stacks), place);
    Part("tag_name")->SetText(Lang(AreGifts() ? "礼包" : "道具"));
    Choose();
}

// Shows the chosen item, or the player's figure when there is none.
void ItemPage::Choose() {
    const Stack* const chosen = stacks_.Chosen();
    const auto row =
        chosen && *chosen ? GameDataManager::Instance().GetItemDetail((*chosen)->template_id) : nullptr;
    if (!row) stacks_.List()->Select(-1);
    SetPage("show", row ? "item" : "nothing");
    SetPage("gift", row && AreGifts() ? "yes" : "no");
    SetPage("isUse", row && row->IsUse ? "yes" : "no");
    ShowName();
    if (!row) {
        ShowFigure(Part<Kui::Graph>("figure"), OwnOutfit::Instance().Get().Worn());
        return;
    }
    Part("show_item")->SetIcon(Utilities::GetItemIconUrl(row));
    Part("item_name")->SetText(Lang(row->Name));
    Part("item_des")->SetText(Lang(row->Des));
    if (!AreGifts()) return;
    Varnis::HashMap<std::int32_t, std::int64_t> inside;
    BagModule::GetDropItems(row->DropId, inside);
    inside_.Fill({inside.begin(), inside.end()});
}

// The player's name as others see it, beside an ink that can change it.
void ItemPage::ShowName() {
    const Stack* const chosen = stacks_.Chosen();
    const bool isInk =
        chosen && *chosen &&
        !GameDataManager::Instance().GetNameColorByItemId((*chosen)->template_id).IsNullOrEmpty();
    SetPage("ink", isInk ? "yes" : "no");
    const auto role = GameGlobal::CharacterModule()->RoleInfo;
    if (isInk) PlayerNames::Show(*Part<Kui::TextField>("own_name"), role->name.View(), role->nameColorId);
}

Varnis::Task<> ItemPage::Use() {
    const Stack stack = *stacks_.Chosen();
    const auto colour = [] { return GameGlobal::CharacterModule()->RoleInfo->nameColorId; };
    const std::uint32_t before = colour();
    co_await Here(
        GameGlobal::BagModule()->C2S_UseItem(stack->template_id, static_cast<std::uint32_t>(stack->num)));
    // What comes out of a gift shows by itself.
    if (colour() != before) FloatingTipsManager::Instance().Fire("操作成功");
    ListStacks();
}

}  // namespace Quen
