#pragma once

#include <string>

#include "app/core/figures/Outfit.h"
#include "app/core/figures/lobby/SceneManager.h"

namespace Quen {

// The player's figure in the lobby, in the current outfit.
class FigureAtHome {
public:
    ~FigureAtHome() { Remove(); }

    // Ends when the figure stands in the lobby. Does nothing if the outfit has not changed. If the figure
    // cannot be made, that is logged, and the next call tries again.
    Varnis::Task<> Refresh();
    void Remove();
    void Idle() const;

private:
    Engine::Handle<SceneManager> lobby_;
    std::string uuid_;
    Varnis::Ref<PartMap> worn_;
};

}  // namespace Quen
