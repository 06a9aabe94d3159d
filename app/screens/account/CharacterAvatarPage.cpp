#include "app/screens/account/CharacterAvatarPage.h"

#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "app/ui/content/RowOf.h"

namespace Quen {

using Kavra::Data::GameDataManager;

void CharacterAvatarPage::OnAwake() {
    gender_ = Part<Kui::Component>("toggle")->Controller("toggle_0");
    gender_->OnChange().Add([this] { ShowGender(); });
    parts_ = Part<Kui::List>("part_list");
    parts_->OnRender().Add([this](int part, const Kui::Ref<Kui::Component>& row) { ShowPart(part, *row); });
    parts_->On(Kui::Events::RowClick).Add([this] { ShowPieces(); });
    pieces_.Begin(
        Part<Kui::List>("avatar_list"),
        [](const Piece& piece, Kui::Component& row) {
            row.SetIcon(Utilities::GetItemUrl(UITag::Common2, piece->Icon));
        },
        [this] { PutOn(); });
    OnTap("btn_confirm", [this] { Confirmed(); });
    OnTap("btn_back", [this] {
        Hide();
        Left();
    });
}

Varnis::Task<> CharacterAvatarPage::Refresh() {
    parts_->Select(0);
    View()->Controller("move")->Select(0);
    const auto gender = static_cast<int>(role_.Gender);
    // Selecting another page calls ShowGender by itself.
    if (gender_->Selected() == gender)
        ShowGender();
    else
        gender_->Select(gender);
    co_return;
}

void CharacterAvatarPage::ShowGender() {
    role_.Gender = static_cast<std::uint32_t>(gender_->Selected());
    const ModelManager& models = ModelManager::Instance();
    role_.Look->avatar = role_.Gender != 0 ? models.Gender1Avatar : models.Gender0Avatar;
    ShowRole();
    parts_->SetCount(parts_->Count());
    ShowPieces();
}

std::vector<CharacterAvatarPage::Piece> CharacterAvatarPage::PiecesOf(AvatarPart part) const {
    std::vector<Piece> pieces;
    for (const auto& [id, row] : GameDataManager::Instance().GetCreateCharacterAvatarByPart(
             part, static_cast<std::int32_t>(role_.Gender)))
        pieces.push_back(row);
    return pieces;
}

void CharacterAvatarPage::ShowPart(int part, Kui::Component& row) const {
    const std::string icon =
        Utilities::GetItemUrl(UITag::CreateCharacter, "AvatarPart_" + std::to_string(part));
    row.SetVisible(!PiecesOf(static_cast<AvatarPart>(part)).empty());
    row.Child("icon")->SetIcon(icon);
    row.Child("select")->SetIcon(icon + "_select");
}

void CharacterAvatarPage::ShowPieces() {
    auto pieces = PiecesOf(Chosen());
    const std::uint32_t* const worn = role_.Look->avatar->Find(Chosen());
    const int index =
        RowOf(pieces, [worn](const Piece& piece) { return worn != nullptr && piece->Id == *worn; });
    pieces_.Fill(std::move(pieces), index);
}

void CharacterAvatarPage::PutOn() {
    const Piece* const piece = pieces_.Chosen();
    if (!piece) return;
    role_.Look->avatar->Put(Chosen(), (*piece)->Id);
    ShowRole();
}

}  // namespace Quen
