#pragma once

#include <vector>

#include "app/core/figures/CommonSkelo.h"
#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/IPage.h"

namespace Quen {

// Opens eggs one after another, and shows their contents. A Show before Open only loads the animation.
class GachaReward : public IPage {
public:
    // Ends when all eggs are open. `isAnimated` can change meanwhile: while it is false, eggs open at once.
    Varnis::Task<> Open(std::vector<Egg> eggs, const bool& isAnimated);

protected:
    Varnis::Task<> Refresh() override;
    void OnHide() override { opening_.SkeloObjDispose(); }

private:
    Varnis::Task<> OpenSlowly(const Kui::Component& place, EggColour colour, bool isOne);
    static void ShowPrize(const Kui::Component& place, const Egg& egg, bool isOne, double delay);

    CommonSkelo opening_;  // the animation of the egg that opens now
};

}  // namespace Quen
