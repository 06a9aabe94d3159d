#pragma once

#include <string>

#include "app/core/figures/GraphEffect.h"
#include "app/screens/hud/BaseHUDComp.h"

namespace Quen {

// A message in the middle of a race, with an effect behind it.
class EffectHUDComp : public BaseHUDComp {
protected:
    EffectHUDComp(std::string_view compName, std::string graph, std::string effect)
        : BaseHUDComp(compName), graph_(std::move(graph)), effectPath_("战斗内/" + std::move(effect)) {}

    // Replaces the effect that may still be playing.
    void PlayEffect() {
        gComp->Transition("enter")->Play();
        effect_.Play(gComp->Child<Kui::Graph>(graph_), effectPath_);
    }

private:
    const std::string graph_;
    const std::string effectPath_;
    GraphEffect effect_;
};

}  // namespace Quen
