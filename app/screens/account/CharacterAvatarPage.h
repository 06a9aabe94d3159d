#pragma once

#include "app/screens/account/NewRole.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "tables/sheets/GameDataManager.h"

namespace Quen {

// Lets the player dress the new role piece by piece. Each sex keeps the pieces that were chosen for it.
class CharacterAvatarPage : public IPage {
public:
    explicit CharacterAvatarPage(NewRole& role) : role_(role) {}

    Varnis::Event<> Confirmed;
    Varnis::Event<> Left;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using AvatarPart = Kavra::Data::Rows::AvatarPart;
    using Piece = Varnis::Ref<Kavra::Data::Rows::Avatar>;

    void ShowGender();
    void ShowPart(int part, Kui::Component& row) const;
    void ShowPieces();
    void PutOn();
    void ShowRole() { ShowFigure(Part<Kui::Graph>("render_image"), role_.Look->avatar); }

    // The part of the body whose pieces are listed.
    AvatarPart Chosen() const { return static_cast<AvatarPart>(View()->Controller("move")->Selected()); }
    std::vector<Piece> PiecesOf(AvatarPart part) const;

    NewRole& role_;
    Kui::Ref<Kui::Controller> gender_;
    Kui::Ref<Kui::List> parts_;
    Rows<Piece> pieces_;
};

}  // namespace Quen
