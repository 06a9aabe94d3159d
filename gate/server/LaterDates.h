#pragma once

namespace Gate::Server {

class Lobby;

// Dates to now whatever players and clubs keep with a later date; see Lobby::WasAhead. Clothes that last
// until a date keep it. Services whose periods follow rules of their own do this for them. Called before the
// services start.
void DateToNow(const Lobby& lobby);

}  // namespace Gate::Server
