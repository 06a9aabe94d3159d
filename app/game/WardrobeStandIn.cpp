#include "app/game/WardrobeStandIn.h"

#include <algorithm>
#include <array>

#include "app/core/GameGlobal.h"
#include "client/data/GameDataManager.h"
#include "client/modules/CharacterModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;
using Kui::Events::RowClick;
using Varnis::Ref;
using Varnis::Task;

namespace {

// As the rows of the list "slots".
constexpr std::array kSlots = {AvatarPart::Hair, AvatarPart::Head,  AvatarPart::Glass,   AvatarPart::Ear,
                               AvatarPart::Body, AvatarPart::Lower, AvatarPart::Skeleton};

Ref<PartMap> OwnOutfit() {
    const auto role = GameGlobal::CharacterModule()->RoleInfo;
    return Varnis::MakeRef<PartMap>(role ? *role->Avatar->avatar : *ModelManager::Instance().Gender0Avatar);
}

}  // namespace

void WardrobeStandIn::OnAwake() {
    slots_ = View()->Child<Kui::List>("slots");
    pieces_ = View()->Child<Kui::List>("pieces");
    pieces_->SetVirtual();
    pieces_->OnRender().Add<&WardrobeStandIn::NamePiece>(this);
    pieces_->On(RowClick).Add<&WardrobeStandIn::PutOn>(this);
    slots_->On(RowClick).Add<&WardrobeStandIn::FillPieces>(this);
    const auto finger = View()->Child("btn_rotate");
    finger->On(Kui::Events::TouchBegin).Add<&WardrobeStandIn::OnTouch>(this);
    finger->On(Kui::Events::TouchMove).Add<&WardrobeStandIn::OnTurn>(this);
}

void WardrobeStandIn::OnShown() {
    worn_ = OwnOutfit();
    slots_->Select(0);
    FillPieces();
    Begin(Dress());
}

// ---- Clothes

AvatarPart WardrobeStandIn::Slot() const {
    return kSlots.at(static_cast<std::size_t>(slots_->Selected()));
}

void WardrobeStandIn::FillPieces() {
    ids_.clear();
    for (const auto& [id, row] : GameDataManager::Instance().GetAvatarByPart(Slot(), -1)) ids_.push_back(id);
    pieces_->SetCount(static_cast<int>(ids_.size()));
    pieces_->ScrollToRow(0);
    ShowWorn();
}

void WardrobeStandIn::NamePiece(int index, const Kui::Ref<Kui::Component>& row) {
    const auto piece =
        GameDataManager::Instance().GetAvatarTemplate(ids_.at(static_cast<std::size_t>(index)));
    row->SetText(GameDataManager::Lang(piece->Name));
}

void WardrobeStandIn::ShowWorn() {
    const std::uint32_t* const worn = worn_->Find(Slot());
    const auto row = worn ? std::ranges::find(ids_, *worn) : ids_.end();
    pieces_->Select(row != ids_.end() ? static_cast<int>(row - ids_.begin()) : -1);
}

// What can be left out goes with a second tap.
void WardrobeStandIn::PutOn() {
    const std::uint32_t id = ids_.at(static_cast<std::size_t>(pieces_->Selected()));
    const AvatarPart slot = Slot();
    const bool isExtra = slot == AvatarPart::Glass || slot == AvatarPart::Ear;
    const std::uint32_t* const former = worn_->Find(slot);
    if (isExtra && former && *former == id) {
        worn_->Remove(slot);
    } else {
        // Whole outfits cover all other pieces.
        if (!isExtra && slot != AvatarPart::Head)
            worn_->Put(AvatarPart::Skeleton, GameDataManager::DefaultSkeleton);
        worn_->Put(slot, id);
    }
    ShowWorn();
    Begin(Dress());
}

Task<> WardrobeStandIn::Dress() {
    co_await Here(figure_.RefreshModel(worn_, 800, 880));
    figure_.AddTo(Part<Kui::Graph>("role"));
}

// ---- The finger

void WardrobeStandIn::OnTouch(const Ref<Kui::EventContext>& touch) {
    finger_ = touch->Touch().Place.X;
}

void WardrobeStandIn::OnTurn(const Ref<Kui::EventContext>& touch) {
    const float place = touch->Touch().Place.X;
    figure_.RotationModelY((place - std::exchange(finger_, place)) * -0.2f);
}

}  // namespace Quen
