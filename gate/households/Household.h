#pragma once

#include "gate/server/Player.h"

namespace Gate::Server {

// How much a player owns and has done.
enum class Household {
    New,    // only what every player has at the beginning
    Usual,  // some weeks of play: a few friends, letters and clothes, tasks half done
    Full,   // one of every item; names and lists are as long as the lobby allows
};

// When such an evening begins, in UTC: noon on a Wednesday in the town, in a season, with a cup that is open.
inline const Varnis::DateTime kUsualEvening(2025, 5, 14, 4, 30);

// Gives a new player such a household, for pictures, tests and benchmarks:
//
//     home.GiveRole("Ann");
//     home.Server().WithPlayers([](Players& players) { Furnish(*players.All().front(), Household::Full); });
//
// It creates the player's friends, rivals and clubs, too, as other players of the server. They are the same
// in each run, and never enter the game. Call it once for each player, best before he enters the game: a
// client that is already there is told of every single thing.
void Furnish(Player& player, Household household);

}  // namespace Gate::Server
