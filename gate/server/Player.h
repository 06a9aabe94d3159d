#pragma once

#include <initializer_list>

#include "gate/server/KeptPlayers.schema.h"
#include "gate/server/Records.h"
#include "protocol/data/RoleEnums.schema.h"
#include "protocol/messages/role/Roles.schema.h"

namespace Gate::Server {

class Lobby;
class PlayerSession;
class Players;
using Kavra::Data::Info::QuenRoleInfo;
using Kavra::Data::Info::RoleChangeField;
using Varnis::Object;

// A role, whether it is in the game or not, with everything that services keep of it. A service that
// remembers a player keeps the id, since a role can be deleted.
class Player : public Records {
public:
    Player(Players& all, const Ref<KeptRole>& kept) : Records(kept->Records), Role(kept->Info), all_(all) {}

    // Never null, and always the same object.
    const Ref<QuenRoleInfo> Role;
    const Text& Id() const { return Role->uuid; }

    // What others may see of the role in lists.
    Ref<Kavra::Data::Info::QuenRoleSnap> Snap() const;

    // To be called when the role itself has changed, so that it is saved. PushRole calls it, and so does the
    // server when it has answered a request of the player.
    void Touch() const;

    // InvalidOperationException while no server runs.
    Server::Lobby& Lobby() const;

    bool IsInGame() const { return session_ != nullptr; }
    // Names the client at which the player is in the game. The name stays the same when the client comes back
    // after a lost connection, and no other client can have it. Null for a player who is not in the game.
    Text Client() const;
    // Sends a message to the player's client. Does nothing when he is not in the game.
    void Push(const Ref<Object>& notify) const;
    // Ends the player's connection, as for a client that sends what no honest one does.
    void Cut() const;
    // Tells the client that these fields of the role have changed. This arrives before the answer to the
    // player's request.
    void PushRole(std::initializer_list<RoleChangeField> fields) const;

private:
    friend class PlayerSession;

    void MayChange(std::string_view) override { Touch(); }

    Players& all_;
    PlayerSession* session_ = nullptr;
};

// A copy with only those fields of a role that the windows of other players need.
Ref<QuenRoleInfo> ForOthers(const QuenRoleInfo& role);

}  // namespace Gate::Server
