#pragma once

#include <functional>
#include <string>

#include "app/core/figures/CommonSkelo.h"
#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// A curtain over the whole screen, behind which everything can change. `call` runs when the motion is over,
// also when the curtain could not be loaded.
class TurnRound : public FloatingPiece {
public:
    using Call = std::function<void()>;

    // Loads the curtain at the first call.
    Varnis::Task<> Refresh();
    void Open(Call call) { static_cast<void>(Play("enter", std::move(call))); }
    void Close(Call call) { static_cast<void>(Play("out", std::move(call))); }
    void Idle() { static_cast<void>(Play("idle", nullptr)); }
    // Hides the curtain at once. Calls that still wait are dropped.
    void Stop();

private:
    Varnis::Task<> Load();
    // If called while the curtain still loads, only the last animation is played.
    Varnis::Task<> Play(std::string animation, Call call);

    CommonSkelo skelo_;
    Varnis::Task<> loading_;
    int wish_ = 0;
};

}  // namespace Quen
