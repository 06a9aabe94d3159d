#pragma once

#include <vector>

#include "app/core/figures/CommonSkelo.h"
#include "app/screens/shop/gacha/Eggs.h"
#include "app/ui/IPage.h"

namespace Quen {

// The machine. It breathes until somebody turns its knob.
class GachaMachine : public IPage {
public:
    // Shakes, and lets the eggs go. It ends when all of them lie there.
    Varnis::Task<> Play(std::vector<Egg> eggs);
    // Without its eggs, and out of sight, until it shows again.
    void StepAside() { SetPage("place", "aside"); }

protected:
    Varnis::Task<> Refresh() override;
    void OnHide() override { machine_.SkeloObjDispose(); }

private:
    Varnis::Task<> Load();
    // One of the puppets that it carries.
    Engine::Handle<Engine::Puppet> Carried(std::string_view name) const;

    CommonSkelo machine_;
};

}  // namespace Quen
