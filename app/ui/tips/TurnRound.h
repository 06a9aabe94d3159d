#pragma once

#include <functional>
#include <string>

#include "app/core/figures/CommonSkelo.h"
#include "app/ui/tips/FloatingPiece.h"

namespace Quen {

// A curtain over the whole screen, behind which everything can change. Each call is called when its motion is
// over, also when the curtain is missing.
class TurnRound : public FloatingPiece {
public:
    using Call = std::function<void()>;

    // Loads it, once.
    Varnis::Task<> Refresh();
    void Open(Call call) { static_cast<void>(Play("enter", std::move(call))); }
    void Close(Call call) { static_cast<void>(Play("out", std::move(call))); }
    void Idle() { static_cast<void>(Play("idle", nullptr)); }
    // At once, and calls nobody any more.
    void Stop();

private:
    Varnis::Task<> Load();
    // The last one counts, when it is still loading.
    Varnis::Task<> Play(std::string animation, Call call);

    CommonSkelo skelo_;
    Varnis::Task<> loading_;
    int wish_ = 0;
};

}  // namespace Quen
