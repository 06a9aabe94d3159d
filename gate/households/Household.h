#pragma once

#include "gate/server/Player.h"

namespace Gate::Server {

// What somebody has by the time that one looks at his windows.
enum class Household {
    New,    // nothing but what everybody begins with
    Usual,  // some weeks of play: a few friends, letters and clothes, tasks half done
    Full,   // one of every item, and names and lists as long as the lobby lets them become
};

// Gives it to a player who has just begun, for pictures, tests and benchmarks:
//
//     home.GiveRole("Ann");
//     home.Server().WithPlayers([](Players& players) { Furnish(*players.All().front(), Household::Full); });
//
// The friends, rivals and clubs around him come along, as other players of the server. They are the same in
// each run, and never in the game. Once for each player, and best before he enters the game: the client of
// one who is there hears of every single thing.
void Furnish(Player& player, Household household);

}  // namespace Gate::Server
