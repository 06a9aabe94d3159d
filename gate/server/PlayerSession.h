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

    // Who is in the game, or null.
    Player* InGame() const { return player_; }
    // Everybody hears of these, see News.h. A role that is in the game by another connection leaves there.
    void Enter(Player& player);
    // Nothing for who is not in the game.
    void Leave();

    void Push(const Ref<Object>& notify) {
        if (All.Asking != nullptr && All.Asking != this) All.Asking->isHeard_ = true;
        connection_.Push(notify);
    }
    // `done` gets what the client answers, if it does.
    void Request(const Ref<Object>& request, std::function<void(const Ref<Object>& response)> done) {
        waiting_[++lastRequest_] = std::move(done);
        connection_.Request(lastRequest_, request);
    }
    void Respond(std::uint32_t sendID, const Ref<Object>& response) { connection_.Respond(sendID, response); }
    asio::ip::address Address() const { return connection_.Address(); }
    // Takes off his account what the last request has cost, and lets him wait when that is too much.
    void Pay(std::chrono::duration<double> work);
    void Kick(std::string_view reason) { connection_.Kick(reason); }
    void Cut() { connection_.Close(); }

    // An answer of the client.
    void TakeResponse(std::uint32_t sendID, const Ref<Object>& response) {
        const auto waiting = waiting_.extract(sendID);
        if (waiting) waiting.mapped()(response);
    }

private:
    void Detach();

    // Lives longer.
    Connection& connection_;
    Player* player_ = nullptr;
    bool isHeard_ = false;
    std::uint32_t lastRequest_ = 0;
    std::map<std::uint32_t, std::function<void(const Ref<Object>& response)>> waiting_;
};

}  // namespace Gate::Server
