#pragma once

namespace Gate::Server {

class Lobby;

// Removes all mentions of roles that no longer exist from clubs, lists of friends and applications. When a
// role is deleted, listeners of RoleEnds do this; here it is for roles that a damaged file has lost. Called
// before the services start.
void ForgetGhosts(const Lobby& lobby);

}  // namespace Gate::Server
