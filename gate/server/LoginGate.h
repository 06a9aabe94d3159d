#pragma once

#include <asio/awaitable.hpp>
#include <memory>

#include "gate/server/Gatekeeper.h"
#include "gate/server/LobbyServer.h"
#include "protocol/messages/gate/GateMessages.schema.h"

namespace Gate::Server {

// The gate of a LobbyServer. Whoever logs in correctly is shown the way to the game server, at once or at the
// end of a queue.
class LoginGate {
public:
    // `gamePort` is that of the game server, once somebody logs in.
    LoginGate(asio::io_context& context, Server::Lobby& lobby, Gatekeeper& keeper,
              const LobbyServer::Rules& rules, const std::uint16_t& gamePort)
        : context_(context), lobby_(lobby), keeper_(keeper), rules_(rules), gamePort_(gamePort) {}

    // Answers the handshake of a new client.
    void Welcome(Connection& connection);

private:
    using Request = Data::Protocol::ClientEnterGateRequest;
    using Answer = Data::Protocol::ClientEnterGateResponse;

    Ref<Answer> Check(const Request& request, const Connection& connection);
    template <class Message>
    void ShowWay(const Account& account, bool hasKey, Message& message);
    asio::awaitable<void> Queue(std::shared_ptr<Connection> connection, Ref<Answer> answer, bool hasKey);

    asio::io_context& context_;
    Server::Lobby& lobby_;
    Gatekeeper& keeper_;
    const LobbyServer::Rules& rules_;
    const std::uint16_t& gamePort_;
};

}  // namespace Gate::Server
