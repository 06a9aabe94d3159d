#pragma once

#include <optional>

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// The places in which the player keeps outfits. He puts the one that he wears into any that is open, and
// wears one that he has kept.
class SavedOutfitsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    // With what the other sex has on. Nothing for an empty place.
    static std::optional<Dressing> SavedIn(std::uint32_t place);
    void ShowPlace(std::uint32_t place, Kui::Component& cell);
    void Wear(std::uint32_t place);
    Varnis::Task<> Save(std::uint32_t place);

    Rows<std::uint32_t> places_;
};

}  // namespace Quen
