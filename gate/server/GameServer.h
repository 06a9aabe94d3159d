#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <set>

#include "framework/rooms/sockets/RoomServer.h"
#include "gate/server/Gatekeeper.h"
#include "gate/server/LobbyServer.h"
#include "gate/server/Services.h"
#include "protocol/messages/gate/GateMessages.schema.h"

namespace Gate::Server {

// The game server of a LobbyServer: its players, what they ask of the services, and who of them may enter
// which battle.
class GameServer {
public:
    GameServer(Server::Lobby& lobby, Gatekeeper& keeper, const LobbyServer::Rules& rules,
               const Ref<const Varnis::IO::IExternalizableFactory>& codec, Complaints& complaints);

    Server::Services Services;

    // Answers the handshake of a new client.
    void Welcome(Connection& connection);
    template <class Action>
    void ForEachPlayer(Action action) {
        for (const auto& session : std::set(sessions_)) action(*session);
    }

    void OpenBattles(const LobbyServer::Settings& settings);
    // 0 while they are closed.
    std::uint16_t BattlePort() const { return battles_ != nullptr ? battles_->Port() : 0; }

private:
    struct Said {
        const Server::Services::Handler& Handler;
        Ref<Object> Request;
        std::uint32_t Id;
        bool WantsAnswer;
    };
    using Session = std::shared_ptr<PlayerSession>;

    void Enter(Connection& connection, const Data::Protocol::ClientEnterServerRequest& request);
    std::optional<Varnis::Rooms::Admission> Admit(const Varnis::Rooms::Entry& entry);
    void Take(const Session& session, Wire::RecvMessage& message);
    void GoOn(const Session& session, bool hasWaited);
    void Respond(const Session& session, const Said& said);
    Ref<Object> Answer(const Server::Services::Handler& handler, PlayerSession& player,
                       const Ref<Object>& request);

    const Ref<Varnis::Log::Logger> log_;
    Server::Lobby& lobby_;
    Gatekeeper& keeper_;
    const LobbyServer::Rules& rules_;
    const Ref<const Varnis::IO::IExternalizableFactory> codec_;
    Complaints& complaints_;
    std::set<Session> sessions_;
    // Messages that have to wait for an answer. All others wait for the first one.
    std::map<Session, std::deque<Said>> waiting_;
    // Its thread needs what is above.
    std::unique_ptr<Varnis::Rooms::RoomServer> battles_;
};

}  // namespace Gate::Server
