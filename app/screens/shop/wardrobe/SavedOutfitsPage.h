#pragma once

#include <optional>

#include "app/core/figures/Dressing.h"
#include "app/ui/IPage.h"
#include "app/ui/content/Rows.h"

namespace Quen {

// Places in which the player saves outfits. The current outfit can be saved in every open place, and a saved
// one can be put on.
class SavedOutfitsPage : public IPage {
protected:
    void OnAwake() override;
    Varnis::Task<> Refresh() override;
    void OnHide() override;

private:
    // The saved outfit, together with the current one of the other sex. Empty for an empty place.
    static std::optional<Dressing> SavedIn(std::uint32_t place);
    void ShowPlace(std::uint32_t place, Kui::Component& cell);
    void Wear(std::uint32_t place);
    Varnis::Task<> Save(std::uint32_t place);

    Rows<std::uint32_t> places_;
};

}  // namespace Quen
