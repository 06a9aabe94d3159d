#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "gate/server/Connection.h"
#include "gate/server/Players.h"

namespace Gate::Server {

// A player who is connected to the game server.
class PlayerSession {
public:
    PlayerSession(Connection& connection, Players& players, Server::Account& account)
        : All(players), Account(account), connection_(connection) {}

    Players& All;
    Server::Account& Account;
    // The one in the game, or null.
    Ref<QuenRoleInfo> Role;

    void Push(const Ref<Object>& notify) { connection_.Push(notify); }
    // `done` gets what the client answers, if it does.
    void Request(const Ref<Object>& request, std::function<void(const Ref<Object>& response)> done) {
        waiting_[++lastRequest_] = std::move(done);
        connection_.Request(lastRequest_, request);
    }
    void Respond(std::uint32_t sendID, const Ref<Object>& response) { connection_.Respond(sendID, response); }
    void Kick(std::string_view reason) { connection_.Kick(reason); }
    void Cut() { connection_.Close(); }

    // An answer of the client.
    void TakeResponse(std::uint32_t sendID, const Ref<Object>& response) {
        const auto waiting = waiting_.extract(sendID);
        if (waiting) waiting.mapped()(response);
    }

private:
    // Lives longer.
    Connection& connection_;
    std::uint32_t lastRequest_ = 0;
    std::map<std::uint32_t, std::function<void(const Ref<Object>& response)>> waiting_;
};

}  // namespace Gate::Server
