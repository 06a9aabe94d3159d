#pragma once

#include <string>

#include "app/core/figures/Outfit.h"
#include "app/core/figures/lobby/SceneManager.h"

namespace Quen {

// The player in the lobby, dressed as he is now.
class FigureAtHome {
public:
    ~FigureAtHome() { Remove(); }

    // Ends when the figure stands there. Whoever wears the same as before is left alone. One that cannot be
    // made is an error in the log, and the next call tries again.
    Varnis::Task<> Refresh();
    void Remove();
    void Idle() const;

private:
    Engine::Handle<SceneManager> lobby_;
    std::string uuid_;
    Varnis::Ref<PartMap> worn_;
};

}  // namespace Quen
