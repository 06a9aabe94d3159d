#include "app/screens/shop/wardrobe/OutfitPage.h"

#include "app/core/ClientEvents.h"
#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/screens/shop/wardrobe/OwnThings.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/UIManager.h"
#include "app/ui/content/RowOf.h"
#include "app/ui/content/TurnByFinger.h"
#include "client/modules/AvatarModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void OutfitPage::OnAwake() {
    pieces_.Begin(
        Part<Kui::List>("item_raw_list"),
        [](const Piece& piece, CommonMhItem& cell) {
            cell.Controller("isNull")->Select(piece ? "filled" : "empty");
            if (piece) OwnThings::Show(static_cast<std::int32_t>(piece->Id), cell);
        },
        [this] { PutOn(); });
    View()->Controller("part_select")->OnChange().Add([this] {
        if (IsHere()) ListPieces();
    });
    OnTap("btn_switchSex", [] {
        Dressing outfit = OwnOutfit::Instance().Get();
        outfit.SwitchSex();
        OwnOutfit::Instance().PutOn(outfit);
    });
    OnTap("btn_save", [this] { SavedWanted(); });
    OnTap("btn_decompose", [this] { SparesWanted(); });
    TurnByFinger(Part("btn_rotate"), [this](float degrees) {
        Figure(Part<Kui::Graph>("avatar_render")).RotationModelY(degrees);
    });
    OwnOutfit::Instance().Changed.Add<&OutfitPage::OnOutfit>(this);
    OnEvent(ClientEvents::Items, [this](const auto&) { ListPieces(); });
}

Varnis::Task<> OutfitPage::Refresh() {
    SetPage("isDefault", "stored");
    ListPieces();
    ShowWorn();
    co_return;
}

void OutfitPage::OnOutfit() {
    if (!IsHere()) return;
    SetPage("isDefault", "stored");
    // Each sex has clothes of its own.
    if (listedSex_ != OwnOutfit::Instance().Get().Sex()) ListPieces();
    ShowWorn();
}

// ---- Clothes

AvatarPart OutfitPage::Slot() const {
    return static_cast<AvatarPart>(View()->Controller("part_select")->Selected());
}

void OutfitPage::ListPieces() {
    const Dressing outfit = OwnOutfit::Instance().Get();
    listedSex_ = outfit.Sex();
    std::vector<Piece> pieces;
    std::vector<std::int32_t> ids;
    for (const auto& [id, piece] :
         GameDataManager::Instance().GetAvatarByPart(Slot(), static_cast<std::int32_t>(listedSex_))) {
        const auto item = static_cast<std::int32_t>(id);
        if (id == GameDataManager::DefaultSkeleton ||
            GameGlobal::BagModule()->GetItemAmountByTemplateID(item) < 1)
            continue;
        pieces.push_back(piece);
        ids.push_back(item);
    }
    OwnThings::MarkAsSeen(ids);
    CommonMhItem::FillUp(pieces);
    pieces_.Fill(std::move(pieces));
    SelectWorn();
    const auto news = GameGlobal::Client()->AvatarModule->NewParts(listedSex_);
    for (int part = 0; part < static_cast<int>(AvatarPart::Max); ++part)
        Part<Kui::Component>("part_list/btn_part" + std::to_string(part))
            ->Controller("news")
            ->Select(news.contains(static_cast<AvatarPart>(part)));
}

void OutfitPage::SelectWorn() {
    const Dressing outfit = OwnOutfit::Instance().Get();
    pieces_.List()->Select(
        RowOf(pieces_.Data(), [&](const Piece& piece) { return piece && outfit.Wears(piece->Id); }));
}

void OutfitPage::PutOn() {
    const Piece piece = *pieces_.Chosen();
    if (piece) {
        Dressing outfit = OwnOutfit::Instance().Get();
        outfit.PutOnOrOff(piece->Id);
        OwnOutfit::Instance().PutOn(outfit);
        Part("wardrobe_name")->SetText(Lang(piece->Name));
        Part("wardrobe_desc")->SetText(Lang(piece->GetInfo));
        SetPage("isDefault", "picked");
    }
    // The tap has selected the cell, also if it took the piece off or was on an empty one.
    SelectWorn();
}

void OutfitPage::ShowWorn() {
    const Dressing outfit = OwnOutfit::Instance().Get();
    const auto worn = outfit.Worn();
    SelectWorn();
    Part("avatar_value/value")->SetText(std::to_string(GameDataManager::Instance().GetAvatarValue(*worn)));
    Part("btn_switchSex")->SetText(Lang(outfit.Sex() == 0 ? "男孩" : "女孩"));
    UIManager::SwitchBg(*Wnd().View(), outfit.Worn(AvatarPart::Skeleton));
    ShowFigure(Part<Kui::Graph>("avatar_render"), worn);
}

}  // namespace Quen
