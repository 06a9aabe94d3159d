#include "app/screens/profile/CardParts.h"

#include "app/core/Lang.h"
#include "app/ui/Utilities.h"
#include "framework/core/util/OneLine.h"
#include "protocol/data/GameEnums.schema.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kavra::Data::ItemDetailTypeEnum;

namespace {

constexpr std::size_t kLongestSign = 60;

// Null when the item is unknown, or of another kind.
Varnis::Ref<Kavra::Data::Rows::ItemInfo> Find(std::uint32_t id, ItemDetailTypeEnum kind) {
    const auto row = GameDataManager::Instance().GetItemDetail(static_cast<std::int32_t>(id));
    return row && row->Type == static_cast<std::int32_t>(kind) ? row : nullptr;
}

}  // namespace

std::int32_t CardOf(std::uint32_t card) {
    if (const auto row = Find(card, ItemDetailTypeEnum::BusinessCard)) return row->Id;
    const auto first = GameDataManager::Instance().GetCommon("defaultCardBg");
    return first ? first->Value1 : 0;
}

bool ShowTitleOn(Kui::Component& ribbon, std::uint32_t title) {
    const auto row = Find(title, ItemDetailTypeEnum::Title);
    if (!row) return false;
    ribbon.Controller("quality")->Select(row->Quality);
    ribbon.Child("icon")->SetIcon(Utilities::GetItemIconUrl(row));
    ribbon.Child("name")->SetText(Lang(row->Name));
    return true;
}

void ShowTag(const Kavra::Data::Rows::RoleTag& tag, Kui::Component& chip) {
    const auto title = chip.Child<Kui::TextField>("title");
    title->SetText(Lang(tag.Name));
    if (const auto colours = Utilities::ColoursIn(tag.Color.View()); !colours.empty())
        chip.Child("icon")->SetTint(colours[0]);
    if (const auto colours = Utilities::ColoursIn(tag.TitleColor.View()); !colours.empty())
        title->SetColours(Kui::CornerColours::Of(colours[0]));
}

std::string SignOf(const Kavra::Data::Info::QuenRoleInfo& role) {
    return Varnis::OneLine(role.role_sign.View(), kLongestSign);
}

}  // namespace Quen
