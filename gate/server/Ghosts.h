#pragma once

namespace Gate::Server {

class Lobby;

// Whoever is deleted says good-bye to all (RoleEnds). Whom a damaged file has lost could not, so this is
// called before services look at their records: clubs, friends and letters name nobody then who is not there.
void ForgetGhosts(const Lobby& lobby);

}  // namespace Gate::Server
