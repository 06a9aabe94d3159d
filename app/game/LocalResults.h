#pragma once

#include <cstdint>

#include "base/events/Listener.h"
#include "gate/server/LocalServer.h"

namespace Quen {

// A lobby computes the matches in its own rooms. How one in LocalRooms goes out for the player of this
// process, it hears by this.
class LocalResults {
public:
    explicit LocalResults(Gate::Server::LocalServer& lobby);

private:
    void Tell(std::int32_t player, bool isPassed);

    Gate::Server::LocalServer& lobby_;
    const Varnis::Subscription passes_;
    const Varnis::Subscription fails_;
};

}  // namespace Quen
