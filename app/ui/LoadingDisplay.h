#pragma once

#include "app/core/figures/GraphEffect.h"
#include "framework/uikit/nodes/Component.h"

namespace Quen {

// What the player sees while the game waits. Show and Hide may be called at any time: the last call counts,
// also while the animation is still loading.
class LoadingDisplay {
public:
    // Covers `parent` and all of its children. The task ends when the animation has loaded or failed.
    Varnis::Task<> Show(Kui::Ref<Kui::Component> parent);
    void Hide();

private:
    Varnis::Task<> Load();

    const Kui::Ref<Kui::Graph> graph_ = Kui::MakeRef<Kui::Graph>();
    GraphEffect effect_;
    Varnis::Task<> loading_;
};

}  // namespace Quen
