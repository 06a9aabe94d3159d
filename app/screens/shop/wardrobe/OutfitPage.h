#pragma once

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonMhItem.h"

namespace Quen {

// The player's clothes for one part of the body, beside a figure that puts on each piece at a tap.
class OutfitPage : public IPage {
public:
    // The player wants to see the saved outfits, or the clothes that can be taken apart.
    Varnis::Event<> SavedWanted;
    Varnis::Event<> SparesWanted;

protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;

private:
    using Piece = Varnis::Ref<Kavra::Data::Rows::Avatar>;  // null for an empty cell

    AvatarPart Slot() const;
    void ListPieces();
    void SelectWorn();
    void ShowWorn();
    void PutOn();
    void OnOutfit();

    Rows<Piece, CommonMhItem> pieces_;
    std::uint32_t listedSex_ = 0;
};

}  // namespace Quen
