#include "app/screens/shop/wardrobe/HairAndHeadPage.h"

#include "app/core/GameGlobal.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"
#include "client/modules/BagModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void HairAndHeadPage::OnAwake() {
    pieces_.Begin(
        Part<Kui::List>("avatar_list"),
        [](std::uint32_t piece, Kui::Component& cell) {
            cell.SetIcon(Utilities::GetItemIconUrl(static_cast<std::int32_t>(piece)));
        },
        [this] { PutOn(); });
    View()->Controller("sex")->OnChange().Add([this] {
        if (!IsHere() || View()->Controller("sex")->Selected() == static_cast<int>(outfit_->Sex())) return;
        outfit_->SwitchSex();
        ListPieces();
        ShowOutfit();
    });
    View()->Controller("move")->OnChange().Add([this] {
        if (IsHere()) ListPieces();
    });
    OnTap("btn_cancel", [this] { Hide(); });
    OnTap("btn_confirm", [this] {
        Confirmed(*outfit_);
        Hide();
    });
}

Varnis::Task<> HairAndHeadPage::Refresh() {
    // A whole outfit would cover hair and face.
    outfit_->PutOn(GameDataManager::DefaultSkeleton);
    SetPage("sex", static_cast<int>(outfit_->Sex()));
    SetPage("move", "hair");
    ListPieces();
    ShowOutfit();
    co_return;
}

AvatarPart HairAndHeadPage::Slot() const {
    return View()->Controller("move")->Selected() == 0 ? AvatarPart::Hair : AvatarPart::Head;
}

void HairAndHeadPage::ListPieces() {
    std::vector<std::uint32_t> pieces;
    for (const auto& [id, row] :
         GameDataManager::Instance().GetAvatarByPart(Slot(), static_cast<std::int32_t>(outfit_->Sex())))
        if (GameGlobal::BagModule()->GetItemAmountByTemplateID(static_cast<std::int32_t>(id)) > 0)
            pieces.push_back(id);
    const int chosen = RowOf(pieces, [this](std::uint32_t id) { return id == outfit_->Worn(Slot()); });
    pieces_.Fill(std::move(pieces), chosen);
}

void HairAndHeadPage::PutOn() {
    if (outfit_->Wears(*pieces_.Chosen())) return;
    outfit_->PutOn(*pieces_.Chosen());
    ShowOutfit();
}

void HairAndHeadPage::ShowOutfit() {
    ShowFigure(Part<Kui::Graph>("render_image"), outfit_->Worn());
}

}  // namespace Quen
