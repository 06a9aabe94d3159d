#pragma once

#include <cstdint>

#include "base/events/Listener.h"
#include "gate/server/LobbyServer.h"

namespace Quen {

// Tells a lobby the results of this process's player in matches in LocalRooms. A lobby computes only the
// matches in its own rooms.
class LocalResults {
public:
    explicit LocalResults(Gate::Server::LobbyServer& lobby);

private:
    void Tell(std::int32_t player, bool isPassed);

    Gate::Server::LobbyServer& lobby_;
    const Varnis::Subscription passes_;
    const Varnis::Subscription fails_;
};

}  // namespace Quen
