#pragma once

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"
#include "app/ui/widgets/CommonMhItem.h"

namespace Quen {

// What the player has for one part of the body, beside his figure, which wears whatever he taps.
class OutfitPage : public IPage {
public:
    // He wants to look at the outfits that he has saved, or at the clothes that he has more than once.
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
    void OnItemChanged(const Varnis::Ref<Kavra::Data::Info::ItemChangeShowNotify>& notify);

    Rows<Piece, CommonMhItem> pieces_;
    std::uint32_t listedSex_ = 0;
};

}  // namespace Quen
