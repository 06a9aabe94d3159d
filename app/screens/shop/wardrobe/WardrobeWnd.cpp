#include "app/core/Lang.h"
#include "app/screens/shop/wardrobe/ItemPage.h"
#include "app/screens/shop/wardrobe/OutfitPage.h"
#include "app/screens/shop/wardrobe/SavedOutfitsPage.h"
#include "app/screens/shop/wardrobe/SparesPage.h"
#include "app/ui/OwnOutfit.h"
#include "app/ui/UIBaseWnd.h"
#include "app/ui/widgets/CommonLeftTabNew.h"
#include "app/ui/widgets/CommonTopCoinBar.h"
#include "tables/sheets/KnownNumbers.h"

namespace Quen {

namespace {

// The player's clothes and items.
class WardrobeWnd final : public UIBaseWnd {
protected:
    void OnAwake() override {
        using namespace Kavra::Data::Items;
        OnTap("BackTitleBtn", [this] { Close(); });
        Part<CommonTopCoinBar>("TopCoinBar")->SetItemId({kCoins, kDiamonds});
        auto& outfits = Page<OutfitPage>("AvatarSelect");
        outfits.SavedWanted.Add([this] { Page<SavedOutfitsPage>("SaveAvatarComp").Show(); });
        outfits.SparesWanted.Add([this] { Page<SparesPage>("AvatarDecompose").Show(); });
        Part<CommonLeftTabNew>("toggle")->InitComp(
            {{Lang("换装"), "tab_icon_hz_wg"}, {Lang("道具"), "icon/backpack"}},
            [this](int tab) { SelectTab(tab); }, 0, false);
    }
    Varnis::Task<> Refresh() override {
        Part<CommonLeftTabNew>("toggle")->ItemSelect(tab_);
        co_return;
    }
    void OnHide() override { tab_ = 0; }
    // Runs when another window covers this one, and when it closes.
    void OnPause() override { OwnOutfit::Instance().Send(); }

private:
    void SelectTab(int tab) {
        tab_ = tab;
        SetPage("page", tab);
        IPage& outfits = Page<OutfitPage>("AvatarSelect");
        IPage& items = Page<ItemPage>("ItemSelect");
        (tab == 0 ? items : outfits).Hide();
        (tab == 0 ? outfits : items).Show();
    }

    int tab_ = 0;
};

}  // namespace

Varnis::Ref<UIBaseWnd> MakeWardrobeWnd() {
    return Varnis::MakeRef<WardrobeWnd>();
}

}  // namespace Quen
