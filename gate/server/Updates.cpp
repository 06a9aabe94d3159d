#include "gate/server/Updates.h"

#include <utility>

#include "gate/server/PlayerSession.h"

namespace Gate::Server {

void Updates::Tell(const Text& about, std::function<void()> tell) {
    const bool isNew = late_.emplace(about, std::move(tell)).second;
    if (isNew && atOnce_.IsFree()) {
        atOnce_.Spend(1);
        return TellLate(about);
    }
    if (isNew) lobby_.Clock.After(Varnis::TimeSpan::FromSeconds(1), [this, about] { TellLate(about); });
    // Whoever causes it pays, also when the others hear of it later.
    if (PlayerSession* const asking = lobby_.Players.Asking) asking->CountAsHeard();
}

void Updates::TellLate(const Text& about) {
    if (const auto late = late_.extract(about)) late.mapped()();
}

}  // namespace Gate::Server
