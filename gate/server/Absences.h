#pragma once

#include <map>

#include "gate/server/Lobby.h"

namespace Gate::Server {

// Tells a lost connection from the end of a visit. A player who returns at the same client within a minute
// keeps everything that was going on, as his team or race. Otherwise the visit is over and Gone is raised:
// after that minute, or before a new login or another role of the account enters.
class Absences {
public:
    explicit Absences(Lobby& lobby) : lobby_(lobby) {}

    // Called by PlayerSession: End before EnteredGame is raised, and Begin after LeftGame.
    void End(const Player& player, const Text& client);
    void Begin(const Player& player);

private:
    struct Stay {
        Text Role;
        Text Client;
        ServerClock::Timer Patience = 0;  // runs while the player is away
    };
    void TellGone(const Text& role);

    Lobby& lobby_;
    std::map<Text, Stay> last_;  // by the uuid of the account
};

}  // namespace Gate::Server
