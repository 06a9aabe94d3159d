#pragma once

#include <map>

#include "gate/server/Lobby.h"
#include "gate/server/News.h"

namespace Gate::Server {

// What a service remembers of each role, by its id, until the server ends or the role is deleted:
//
//     lobby.Get<PerRole<Run>>()[player.Id()] = run;
template <class T>
class PerRole : public std::map<Text, T> {
public:
    explicit PerRole(Lobby& lobby) {
        lobby.On<RoleEnds>().Add([this](const Player& player, const RoleEnds&) { this->erase(player.Id()); });
    }
};

}  // namespace Gate::Server
