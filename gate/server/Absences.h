#pragma once

#include <map>

#include "gate/server/Lobby.h"

namespace Gate::Server {

// Tells a lost connection from an end. Whoever is back at the same client within a minute goes on with all
// that he was in the middle of. When he logs in anew, or as somebody else, that is over, and Gone says so
// before he enters.
class Absences {
public:
    explicit Absences(Lobby& lobby) : lobby_(lobby) {}

    // By PlayerSession: before the news that he has entered, and behind the news that he has left.
    void End(const Player& player, const Text& client);
    void Begin(const Player& player);

private:
    struct Stay {
        Text Role;
        Text Client;
        ServerClock::Timer Patience = 0;  // while he is away
    };
    void TellGone(const Text& role);

    Lobby& lobby_;
    std::map<Text, Stay> last_;  // of each account
};

}  // namespace Gate::Server
