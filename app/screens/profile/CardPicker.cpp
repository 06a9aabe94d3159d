#include "app/screens/profile/CardPicker.h"

#include <algorithm>

#include "app/core/GameGlobal.h"
#include "app/screens/profile/CardParts.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "app/ui/widgets/CharacterHeader.h"
#include "client/modules/BagModule.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;
using Varnis::Task;

namespace {

struct KindOfItem {
    ItemDetailTypeEnum Type;
    const char* Tab;
    const char* Missing;
};
constexpr std::array<KindOfItem, CardPicker::kKinds> kItems = {
    {{ItemDetailTypeEnum::Head, "headBtn", "没有该头像"},
     {ItemDetailTypeEnum::AvatarFrame, "frameBtn", "没有该头像框"},
     {ItemDetailTypeEnum::BusinessCard, "cardBtn", "没有该卡片"},
     {ItemDetailTypeEnum::Title, "titleBtn", "没有该称号"}}};

const KindOfItem& Describe(CardPicker::Kind kind) {
    return kItems.at(static_cast<std::size_t>(kind));
}
std::vector<std::int32_t> ItemsOf(ItemDetailTypeEnum type) {
    const auto* const ids = GameDataManager::Instance().GetItemDetailByType(type);
    return ids != nullptr ? std::vector(ids->begin(), ids->end()) : std::vector<std::int32_t>();
}
// What the player's card shows now. Everybody has a portrait and a frame; 0 stands for the first of each.
std::array<std::int32_t, CardPicker::kKinds> Worn() {
    const auto& role = *GameGlobal::CharacterModule()->RoleInfo;
    const auto orFirst = [](std::uint32_t id, ItemDetailTypeEnum type) {
        return id != 0 ? static_cast<std::int32_t>(id) : ItemsOf(type).front();
    };
    return {orFirst(role.iconId, ItemDetailTypeEnum::Head),
            orFirst(role.iconFrameId, ItemDetailTypeEnum::AvatarFrame), CardOf(role.show_bg),
            static_cast<std::int32_t>(role.show_title)};
}
bool IsOwned(std::int32_t id) {
    return GameGlobal::BagModule()->GetItemAmountByTemplateID(id) > 0;
}
bool IsNew(std::int32_t id) {
    const auto item = GameGlobal::BagModule()->GetItemByTemplateID(id);
    return item && item->Count > 0 && !item->UuidData.empty() && item->UuidData.front().IsNew;
}

}  // namespace

void CardPicker::OnAwake() {
    items_.Begin(
        Part<Kui::List>("list"), [this](std::int32_t id, Kui::Component& cell) { ShowCell(id, cell); },
        [this] { Choose(); });
    for (const KindOfItem& kind : kItems) OnTap(kind.Tab, [this] { ShowKind(); });
    OnTap("btn_use", [this] { return Use(); });
}

void CardPicker::Open(Kind kind) {
    SetPage("kind", static_cast<int>(kind));
    Show();
}

Task<> CardPicker::Refresh() {
    wishes_ = Worn();
    ShowKind();
    ShowCard();
    ShowNews();
    co_return;
}

CardPicker::Kind CardPicker::Shown() const {
    return static_cast<Kind>(View()->Controller("kind")->Selected());
}

void CardPicker::ShowKind() {
    std::vector<std::int32_t> ids = ItemsOf(Describe(Shown()).Type);
    // Owned items come first.
    std::ranges::stable_partition(ids, IsOwned);
    const int row = RowOf(ids, [this](std::int32_t id) { return id == Wish(Shown()); });
    items_.Fill(std::move(ids), row);
}

void CardPicker::ShowCell(std::int32_t id, Kui::Component& cell) const {
    const auto row = GameDataManager::Instance().GetItemDetail(id);
    const Kind kind = Shown();
    cell.Controller("kind")->Select(static_cast<int>(kind));
    cell.Controller("islock")->Select(!IsOwned(id));
    cell.Controller("isNew")->Select(IsNew(id));
    cell.Controller("quality")->Select(kind == Kind::Title ? row->Quality : 0);
    cell.Child<CharacterHeader>("header")->SetFrame(kind == Kind::Head ? id : 0, kind == Kind::Frame ? id : 0,
                                                    "", false);
    // The drawing of a header has a frame already.
    cell.Child("header/bg_frame")->SetVisible(kind == Kind::Frame);
    cell.Child("card")->SetIcon(kind == Kind::Card ? Utilities::GetItemIconUrl(row) : "");
    cell.Child("icon")->SetIcon(kind == Kind::Title ? Utilities::GetItemIconUrl(row) : "");
    cell.Child("title")->SetText(Lang(row->Name));
}

void CardPicker::ShowCard() {
    Part("showBg")->SetIcon(Utilities::GetItemIconUrl(Wish(Kind::Card)));
    Part<CharacterHeader>("show_head")->SetFrame(Wish(Kind::Head), Wish(Kind::Frame), "", false);
    const auto ribbon = Part<Kui::Component>("title_icon");
    ribbon->SetVisible(ShowTitleOn(*ribbon, static_cast<std::uint32_t>(Wish(Kind::Title))));
}

void CardPicker::ShowNews() const {
    for (const KindOfItem& kind : kItems)
        Part<Kui::Component>(kind.Tab)->Controller("dot")->Select(
            std::ranges::any_of(ItemsOf(kind.Type), IsNew));
}

void CardPicker::Choose() {
    const std::int32_t id = *items_.Chosen();
    if (!IsOwned(id)) {
        FloatingTipsManager::Instance().Fire(Describe(Shown()).Missing);
        return items_.List()->Select(
            RowOf(items_.Data(), [this](std::int32_t one) { return one == Wish(Shown()); }));
    }
    Wish(Shown()) = id;
    ShowCard();
    if (IsNew(id)) Begin(See(id));
}

// Tells the server that the player has seen the item. The red point on the hub disappears with the last new
// one.
Task<> CardPicker::See(std::int32_t id) {
    const auto ids = Varnis::MakeRef<Varnis::ArrayList<std::int32_t>>();
    ids->Add(id);
    co_await Here(GameGlobal::BagModule()->C2S_DepreciationItem(ids));
    items_.ShowAgain();
    ShowNews();
}

Task<> CardPicker::Use() {
    const auto worn = Worn();
    // Perhaps the answer to his last tap was lost.
    if (wishes_ == worn) {
        FloatingTipsManager::Instance().Fire("头像和头像框没有变化");
        co_return Hide();
    }
    const auto isOther = [&](Kind kind) { return Wish(kind) != worn.at(static_cast<std::size_t>(kind)); };
    const bool hasFace = isOther(Kind::Head) || isOther(Kind::Frame);
    const bool hasCard = isOther(Kind::Card);
    const bool hasTitle = isOther(Kind::Title);
    const auto character = GameGlobal::CharacterModule();
    const auto card = static_cast<std::uint32_t>(Wish(Kind::Card));
    const auto title = static_cast<std::uint32_t>(Wish(Kind::Title));
    if (hasFace && !co_await Here(character->ChangeIconRequest(Wish(Kind::Head), Wish(Kind::Frame))))
        co_return;
    if (hasCard && !co_await Here(character->ChangeShowBgRequest(card))) co_return;
    if (hasTitle && !co_await Here(character->ChangeShowTitleRequest(title))) co_return;
    FloatingTipsManager::Instance().Fire("修改成功。");
    Hide();
}

}  // namespace Quen
