#pragma once

#include "app/core/figures/GraphEffect.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What the player sees while the game waits. The last wish counts, also while it is still loading itself.
class LoadingDisplay {
public:
    // In the middle of `parent`, over all that it has.
    Varnis::Task<> Show(Kui::Ref<Kui::Component> parent);
    void Hide();

private:
    Varnis::Task<> Load();

    const Kui::Ref<Kui::Graph> graph_ = Kui::MakeRef<Kui::Graph>();
    GraphEffect effect_;
    Varnis::Task<> loading_;
};

}  // namespace Quen
