#pragma once

#include <cstdint>
#include <functional>
#include <map>

#include "gate/server/Connection.h"
#include "gate/server/Players.h"

namespace Gate::Server {

// An account that is connected to the game server.
class PlayerSession {
public:
    PlayerSession(Connection& connection, Players& players, Server::Account& account, const Text& client)
        : All(players), Account(account), Client(client), connection_(connection) {
        ++Account.Sessions;
        connection_.CountFor(Account.Packages);
    }
    ~PlayerSession() {
        Detach();
        --Account.Sessions;
    }
    PlayerSession(const PlayerSession&) = delete;
    PlayerSession& operator=(const PlayerSession&) = delete;

    Players& All;
    Server::Account& Account;
    // See Player::Client.
    const Text Client;

    // The role that is in the game, or null.
    Player* InGame() const { return player_; }
    // Raises EnteredGame. When the role is already in the game by another connection, it leaves there first.
    void Enter(Player& player);
    // Raises LeftGame. Does nothing when no role is in the game.
    void Leave();

    void Push(const Ref<Object>& notify) {
        const bool isAsked = All.Asking == this;
        if (All.Asking != nullptr && !isAsked) All.Asking->isHeard_ = true;
        connection_.Push(notify, isAsked);
    }
    // The request that is being answered costs its player as much as one of which others hear.
    void CountAsHeard() { isHeard_ = true; }
    // Asks the client. `done` gets its answer, if there is one.
    void Request(const Ref<Object>& request, std::function<void(const Ref<Object>& response)> done) {
        waiting_[++lastRequest_] = std::move(done);
        connection_.Request(lastRequest_, request);
    }
    void Respond(std::uint32_t sendID, const Ref<Object>& response) { connection_.Respond(sendID, response); }
    asio::ip::address Address() const { return connection_.Address(); }
    // Charges the account for the processor time of the last request. When it has used too much, the
    // connection is read later.
    void Pay(std::chrono::duration<double> work);
    void Kick(std::string_view reason) { connection_.Kick(reason); }
    void Cut() { connection_.Close(); }

    // Passes the client's answer to the `done` of its Request.
    void TakeResponse(std::uint32_t sendID, const Ref<Object>& response) {
        const auto waiting = waiting_.extract(sendID);
        if (waiting) waiting.mapped()(response);
    }

private:
    void Detach();

    // Outlives the session.
    Connection& connection_;
    Player* player_ = nullptr;
    bool isHeard_ = false;
    std::uint32_t lastRequest_ = 0;
    std::map<std::uint32_t, std::function<void(const Ref<Object>& response)>> waiting_;
};

}  // namespace Gate::Server
