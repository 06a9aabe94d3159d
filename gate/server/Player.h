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

// A role, whether it is in the game or not, and what services keep of it. Services that remember somebody
// remember the id, since a role can be deleted.
class Player : public Records {
public:
    Player(Players& all, const Ref<KeptRole>& kept) : Records(kept->Records), Role(kept->Info), all_(all) {}

    // Never null, and the same as long as there is the player.
    const Ref<QuenRoleInfo> Role;
    const Text& Id() const { return Role->uuid; }

    // How others see him.
    Ref<Kavra::Data::Info::QuenRoleSnap> Snap() const;

    // Also for who changes the role. Whoever asks for something is saved anyhow, and so is who is told of a
    // change in his role.
    void Touch() const override;

    // While a server runs.
    Server::Lobby& Lobby() const;

    bool IsInGame() const { return session_ != nullptr; }
    // The client at which he plays. It keeps this name, and all that it was told, however often it is cut off
    // and comes back; nobody else can have it. Null for those who are not in the game.
    Text Client() const;
    // Nothing for those who are not in the game.
    void Push(const Ref<Object>& notify) const;
    // Ends his connection, as for somebody who sends what no client does.
    void Cut() const;
    // Tells the client that these fields of the role have changed. Before the answer to who changed them.
    void PushRole(std::initializer_list<RoleChangeField> fields) const;

private:
    friend class PlayerSession;

    Players& all_;
    PlayerSession* session_ = nullptr;
};

// What windows show of somebody, ask with or check. Nothing else of a role leaves for other clients.
Ref<QuenRoleInfo> ForOthers(const QuenRoleInfo& role);

}  // namespace Gate::Server
