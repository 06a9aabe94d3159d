#pragma once

#include <functional>

namespace Gate::Server {

class Lobby;
class Player;

// Dates to now whatever players and clubs keep with a later date; see Lobby::WasAhead. Clothes that last
// until a date keep it. Services whose periods follow rules of their own do this for them. Called before the
// services start.
void DateToNow(const Lobby& lobby);
// Calls `date` for each player. Where it fails, the others go on.
void DateEach(const Lobby& lobby, const std::function<void(Player&)>& date);

}  // namespace Gate::Server
