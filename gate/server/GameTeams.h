#pragma once

#include <map>
#include <vector>

#include "gate/server/Lobby.h"
#include "protocol/service/GameTeam.h"

namespace Gate::Server {

using Kavra::Data::Info::GameTeam;

// The teams with which players enter matches. Everybody is in one at most. All members hear of each change.
class GameTeams {
public:
    explicit GameTeams(Lobby& lobby) : lobby_(lobby) {}

    // Null for who is in none, and for a number that no team has.
    Ref<GameTeam> Of(const Text& roleId) const;
    Ref<GameTeam> Find(const Text& teamId) const;

    // With a number that players can type. The leader has left the team that he was in.
    void Open(const Ref<GameTeam>& team, const Player& leader);
    // Whether somebody else could come in now: there is a place, and nobody waits for a match or runs.
    bool IsOpen(const Ref<GameTeam>& team) const;
    // False when it is full.
    bool Join(const Ref<GameTeam>& team, const Player& player);
    // A match that it waits for ends. Nothing for who is in no team.
    void Leave(const Text& roleId);

    // Others look for a match with him by what he is worth now.
    void Refresh(const Player& player);

    void Push(const Ref<GameTeam>& team) const;
    // The team without what is nobody else's business.
    static Ref<Kavra::Data::Info::GameTeamData> ForClients(GameTeam& team);
    std::vector<Player*> MembersOf(const Ref<GameTeam>& team) const;

private:
    // The member himself does not hear of it: his client would close the window of the next team.
    void Remove(const Text& roleId);

    Lobby& lobby_;
    std::map<Text, Ref<GameTeam>> byId_;
    std::map<Text, Ref<GameTeam>> byRole_;
};

}  // namespace Gate::Server
