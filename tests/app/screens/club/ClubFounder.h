#pragma once

#include "gate/server/Clubs.h"
#include "gate/server/Lobby.h"
#include "gate/server/News.h"

namespace Quen {

inline Gate::Server::Player& AddRole(const Gate::Server::Lobby& lobby, const std::string& name) {
    Gate::Server::Player& role = lobby.Players.AddRole(lobby.Players.GetOrAdd(name), name, 0);
    role.Lobby().On<Gate::Server::RoleBegan>()(role, Gate::Server::RoleBegan{});
    return role;
}

// Founds a club that players of any rank may ask to join. From rank 20 on, they join without an answer.
inline Varnis::Ref<Gate::Server::KeptClub> FoundClub(Gate::Server::Player& leader, const std::string& name) {
    auto data = Varnis::MakeRef<Gate::Server::Clubs::ClubData>();
    data->Name = name;
    data->Notice = "Hello";
    data->Logo = 202;
    data->LogoBg = 103;
    data->Location = "四川";
    data->JoinLevel = 1;
    data->AutoJoinLevel = 20;
    Gate::Server::Clubs::Found(leader, data);
    return Gate::Server::Clubs::Of(leader);
}

}  // namespace Quen
