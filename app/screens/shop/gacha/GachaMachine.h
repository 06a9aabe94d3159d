#pragma once

#include <vector>

#include "app/core/figures/CommonSkelo.h"
#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/IPage.h"

namespace Quen {

// The egg machine. It moves gently until the player draws.
class GachaMachine : public IPage {
public:
    // Shakes the machine until the eggs have come out. Ends when all of them lie there.
    Varnis::Task<> Play(std::vector<Egg> eggs);
    // Hides the machine and its eggs until the next Show.
    void StepAside() { SetPage("place", "aside"); }

protected:
    Varnis::Task<> Refresh() override;
    void OnHide() override { machine_.SkeloObjDispose(); }

private:
    Varnis::Task<> Load();
    // One of the figures that are attached to the machine, by its name.
    Engine::Handle<Engine::Puppet> Carried(std::string_view name) const;

    CommonSkelo machine_;
};

}  // namespace Quen
