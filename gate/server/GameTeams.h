#pragma once

#include <map>
#include <utility>
#include <vector>

#include "gate/server/Lobby.h"
#include "protocol/service/GameTeam.h"

namespace Gate::Server {

using Kavra::Data::Info::GameTeam;

// The teams with which players enter matches. A player is in one team at most. All members are told of each
// change.
class GameTeams {
public:
    explicit GameTeams(Lobby& lobby) : lobby_(lobby) {}

    // Null for a role that is in no team, and for an unknown team.
    Ref<GameTeam> Of(const Text& roleId) const;
    Ref<GameTeam> Find(const Text& teamId) const;

    // Opens a team, and gives it a number that players can type. The leader leaves his former team.
    void Open(const Ref<GameTeam>& team, const Player& leader);
    // True when somebody else could join now: there is a free place, and no member waits for a match or
    // races.
    bool IsOpen(const Ref<GameTeam>& team) const;
    // False when the team is full.
    bool Join(const Ref<GameTeam>& team, const Player& player);
    // Also ends the team's wait for a match. Does nothing for a role that is in no team.
    void Leave(const Text& roleId);

    // Notes that a member of a team invites somebody, who sees each invitation for 20 seconds. False when he
    // has done so within that time, unless the other has come meanwhile.
    bool MayInvite(const Player& member, const Player& other);

    // Updates the player's points in his team, by which it finds a match.
    void Refresh(const Player& player);

    void Push(const Ref<GameTeam>& team) const;
    // The team as clients may see it, without private data of its members.
    static Ref<Kavra::Data::Info::GameTeamData> ForClients(GameTeam& team);
    std::vector<Player*> MembersOf(const Ref<GameTeam>& team) const;

private:
    // Does not tell the member himself, whose client would close the window of his next team.
    void Remove(const Text& roleId);

    Lobby& lobby_;
    std::map<Text, Ref<GameTeam>> byId_;
    std::map<Text, Ref<GameTeam>> byRole_;
    std::map<std::pair<Text, Text>, DateTime> invited_;  // until when; by the ids of both players
};

}  // namespace Gate::Server
