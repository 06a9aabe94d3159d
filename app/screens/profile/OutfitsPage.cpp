#include "app/screens/profile/OutfitsPage.h"

#include <algorithm>
#include <set>

#include "app/core/GameGlobal.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CommonItem.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;
using Varnis::Task;

namespace {

constexpr std::size_t kHangers = 15;

std::int32_t StyleOf(std::int32_t id) {
    const auto row = GameDataManager::Instance().GetAvatarTemplate(static_cast<std::uint32_t>(id));
    return row ? row->FukuPoint : 0;
}

}  // namespace

void OutfitsPage::OnAwake() {
    hangers_.Begin(Part<Kui::List>("avater_list"),
                   [this](std::int32_t id, Kui::Component& hanger) { ShowHanger(id, hanger); });
}

Task<> OutfitsPage::Refresh() {
    ShowRole();
    co_return;
}

void OutfitsPage::ShowRole() {
    std::vector<std::int32_t> shown;
    if (Role().show_avatars)
        for (const std::uint32_t id : *Role().show_avatars)
            if (GameDataManager::Instance().GetItemDetail(static_cast<std::int32_t>(id)))
                shown.push_back(static_cast<std::int32_t>(id));
    std::ranges::stable_sort(shown, std::ranges::greater(), StyleOf);
    shown.resize(kHangers);
    hangers_.Fill(std::move(shown));
}

void OutfitsPage::ShowHanger(std::int32_t id, Kui::Component& hanger) {
    const auto row = GameDataManager::Instance().GetItemDetail(id);
    hanger.Controller("has")->Select(static_cast<bool>(row));
    hanger.Controller("isOwn")->Select(!row && IsOwn());
    hanger.Child("icon")->SetIcon(Utilities::GetItemIconUrl(row));
    if (row) {
        hanger.Controller("quality")->Select(row->Quality);
        hanger.Child("title")->SetText(Lang(row->Name));
    }
    OnTap(hanger.shared_from_this(), [this, id]() -> Task<> {
        if (!IsOwn()) co_return;
        if (id == 0) co_return PickWanted();
        co_await Here(TakeDown(id));
    });
}

Task<> OutfitsPage::TakeDown(std::int32_t id) {
    if (!co_await Ask(Lang("是否取消该外观的展示？"))) co_return;
    const auto item = static_cast<std::uint32_t>(id);
    if (co_await Here(GameGlobal::CharacterModule()->ChangeShowAvatarRequest(item, false)))
        FloatingTipsManager::Instance().Fire("操作成功");
}

// ---- The picker

void OutfitPicker::OnAwake() {
    clothes_.Begin(Part<Kui::List>("owner_list"), [](std::int32_t id, Kui::Component& cell) {
        const auto item = cell.Child<CommonItem>("n1");
        item->InitCommonItem(id, 1);
        item->SetNameVisible(false);
        item->SetNumTextVisible(false);
    });
    OnTap("bg/middleButton", [this] { return ShowChosen(); });
}

Task<> OutfitPicker::Refresh() {
    const auto& shown = GameGlobal::CharacterModule()->RoleInfo->show_avatars;
    const auto isClothes = [](std::int32_t id) {
        using enum ItemDetailTypeEnum;
        const auto row = GameDataManager::Instance().GetItemDetail(id);
        const auto kind = row ? static_cast<ItemDetailTypeEnum>(row->Type) : Item;
        return id != GameDataManager::DefaultSkeleton &&
               (kind == UpperClothes || kind == LowerClothes || kind == Suit);
    };
    std::vector<std::int32_t> clothes;
    std::set<std::int32_t> known;
    for (const auto& stack : GameGlobal::BagModule()->GetBag()->Values()) {
        const std::int32_t id = stack->template_id;
        const bool isShown = shown && shown->Contains(static_cast<std::uint32_t>(id));
        if (stack->num > 0 && isClothes(id) && !isShown && known.insert(id).second) clothes.push_back(id);
    }
    SetPage("isEmpty", clothes.empty());
    clothes_.Fill(std::move(clothes));
    co_return;
}

Task<> OutfitPicker::ShowChosen() {
    const std::int32_t* const chosen = clothes_.Chosen();
    if (!chosen) co_return FloatingTipsManager::Instance().Fire("请选择一个道具");
    const auto id = static_cast<std::uint32_t>(*chosen);
    if (!co_await Here(GameGlobal::CharacterModule()->ChangeShowAvatarRequest(id, true))) co_return;
    FloatingTipsManager::Instance().Fire("操作成功");
    Hide();
}

}  // namespace Quen
