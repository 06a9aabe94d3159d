#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "framework/core/base/Ref.h"
#include "framework/rooms/wire/Line.h"
#include "gate/server/Connection.h"
#include "gate/server/Lobby.h"
#include "protocol/messages/gate/GateRecords.schema.h"

namespace Gate::Server {

class Services;

// A gate and a game server on this machine, for its player, for his friends, and for tests:
//
//     LobbyServer server;
//     client->ConnectGate(server.Info(), "ann", "secret", OnAnswer);
//
// With design tables it is a whole lobby, see Services, and has rooms for the battles. Every account may log
// in; the token of its first login is asked for from then on. The server runs on a thread of its own, from
// the constructor to the destructor, which cuts all connections. Any thread may call it.
class LobbyServer {
public:
    struct Settings {
        // Only this machine can reach the default. "0.0.0.0" stands for all addresses of this machine.
        std::string Address = "127.0.0.1";
        // 0 takes any free port.
        std::uint16_t GatePort = 0;
        std::uint16_t GamePort = 0;
        // The port of the rooms in which battles are played. Time may pass faster there, see SocketNetwork.
        std::uint16_t BattlePort = 0;
        int BattleSpeed = 1;
        Varnis::Rooms::Clock BattleClock = nullptr;
        // The versions that all players of a battle must have, see Rooms::HostSettings.
        std::uint64_t BattleSchema = 0;
        std::uint64_t BattleData = 0;
        // See Connection::kSilence. Clients without frames send nothing, and would be cut.
        std::chrono::milliseconds Silence = Connection::kSilence;
        // A server that gets the object of a former one goes on with its players.
        std::shared_ptr<Server::Players> Players = std::make_shared<Server::Players>();
        // Settings of the lobby, which is the game behind the login.
        Server::Lobby::Settings Lobby = {};
        // Adds services of libraries above this one. Called by the constructor. What they remember until the
        // server ends belongs into Lobby::Get.
        std::function<void(Services& services)> AddServices = nullptr;
    };

    // How the gate and the game server behave; can be changed while they run.
    struct Rules {
        // The code with which the gate answers each login; 200 for the usual answer.
        std::int32_t GateCode = 200;
        // How many players wait at the gate before the next one. The queue moves by one player in each step.
        std::int32_t QueueLength = 0;
        std::int32_t QueueStepMS = 1000;
        // The code with which the game server refuses all requests of players in the game; 200 for the usual
        // answers.
        std::int32_t GameCode = 200;
        Server::Faults Faults;
        // New connections to the gate and the game server are refused.
        bool RefusesConnections = false;
    };

    // Clients can connect as soon as the constructor returns. SocketException for a port that is taken.
    LobbyServer() : LobbyServer(Settings()) {}
    explicit LobbyServer(Settings settings);
    ~LobbyServer();

    std::uint16_t GatePort() const noexcept;
    std::uint16_t GamePort() const noexcept;
    // 0 without a lobby.
    std::uint16_t BattlePort() const noexcept;
    // The server's entry in a list of servers.
    Ref<Data::ServerInfo> Info() const;

    // Changes the rules from the next package on.
    void Change(const std::function<void(Rules& rules)>& change);
    // The next functions concern all players on the game server:
    void Kick(std::string_view reason);
    void Cut();
    // Only this account.
    void Cut(std::string_view account);
    void Push(const Ref<Object>& notify);
    void Request(const Ref<Object>& request, const std::function<void(const Ref<Object>& response)>& done);
    // Moves the clock of the lobby, and does what is due by then. InvalidOperationException when the clock
    // goes by itself.
    void Advance(Varnis::TimeSpan span);
    // Runs the action on the server's thread, and waits for it.
    void WithPlayers(const std::function<void(Players& players)>& action);

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Gate::Server
