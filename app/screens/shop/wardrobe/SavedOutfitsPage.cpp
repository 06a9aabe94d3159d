#include "app/screens/shop/wardrobe/SavedOutfitsPage.h"

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/Log.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/tips/FloatingTipsManager.h"
#include "client/modules/AvatarModule.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Client::Modules::AvatarModule;

namespace {

const Dressing::AvatarInfo& Stored() {
    return *GameGlobal::CharacterModule()->GetAvatarInfo();
}

}  // namespace

void SavedOutfitsPage::OnAwake() {
    places_.Begin(Part<Kui::List>("save_avatar_list"),
                  [this](std::uint32_t place, Kui::Component& cell) { ShowPlace(place, cell); });
}

Varnis::Task<> SavedOutfitsPage::Refresh() {
    // While this is "yes", figures do not show off their outfits, see UIWindows::IsSavingAvatar.
    Wnd().View()->Controller("SaveAvatarComp.show")->Select("yes");
    std::vector<std::uint32_t> places;
    for (std::uint32_t place = 0; place < AvatarModule::MaxOutfitSlot; ++place) places.push_back(place);
    places_.Fill(std::move(places));
    if (!Stored().OutfitSaving) co_return;
    for (const std::uint32_t place : Stored().OutfitSaving->Keys())
        if (place >= AvatarModule::MaxOutfitSlot)
            Log().Warn("An outfit is saved in the place " + std::to_string(place) + ", which there is not");
    co_return;
}

void SavedOutfitsPage::OnHide() {
    Wnd().View()->Controller("SaveAvatarComp.show")->Select("no");
}

std::optional<Dressing> SavedOutfitsPage::SavedIn(std::uint32_t place) {
    const auto& outfits = Stored().OutfitSaving;
    const auto& sexes = Stored().SlotSex;
    const auto outfit = outfits ? outfits->Get(place) : nullptr;
    if (!outfit) return std::nullopt;
    const std::uint32_t* const sex = sexes ? sexes->Find(place) : nullptr;
    if (!sex) Log().Warn("Nobody knows who wears the outfit in the place " + std::to_string(place));
    // Each face belongs to one sex, so it tells whose outfit this is.
    const auto face = outfit->Get(AvatarPart::Head);
    Dressing saved = OwnOutfit::Instance().Get();
    saved.Wear(*outfit,
               sex ? *sex : static_cast<std::uint32_t>(Kavra::Data::GameDataManager::GetGenderByID(face)));
    return saved;
}

void SavedOutfitsPage::ShowPlace(std::uint32_t place, Kui::Component& cell) {
    const auto saved = SavedIn(place);
    const bool isOpen = place < Stored().UnlockedOutfitSlot;
    cell.Child("saveTitle")->SetText(Lang("预设{0}", place + 1));
    cell.Controller("status")->Select(saved ? "saved" : isOpen ? "empty" : "locked");
    cell.Controller("again")->Select(saved && isOpen ? "yes" : "no");
    if (saved) ShowFigure(cell.Child<Kui::Graph>("modelGraph"), saved->Worn());
    OnTap(cell.Child("btn_use"), [this, place] { Wear(place); });
    for (const char* const button : {"btn_save", "btn_again"})
        OnTap(cell.Child(button), [this, place] { return Save(place); });
}

void SavedOutfitsPage::Wear(std::uint32_t place) {
    OwnOutfit::Instance().PutOn(*SavedIn(place));
    FloatingTipsManager::Instance().Fire("替换成功");
}

Varnis::Task<> SavedOutfitsPage::Save(std::uint32_t place) {
    const Dressing outfit = OwnOutfit::Instance().Get();
    const bool isSaved = co_await Here(
        GameGlobal::Client()->AvatarModule->ClientSaveOutfitRequest(place, outfit.Worn(), outfit.Sex()));
    FloatingTipsManager::Instance().Fire(isSaved ? "保存成功" : "保存失败");
    places_.ShowAgain();
}

}  // namespace Quen
