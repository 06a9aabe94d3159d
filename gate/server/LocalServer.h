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

// A gate and a game server on this machine, for tests and for people without the real ones:
//
//     LocalServer server;
//     client->ConnectGate(server.Info(), "ann", "secret", OnAnswer);
//
// With design tables it is a whole lobby, see Services, and has rooms for the battles. Every account may log
// in; what it sends as its token the first time is asked for from then on. It runs on a thread of its own,
// from the constructor to the destructor, which cuts all connections. Any thread may call it.
class LocalServer {
public:
    struct Settings {
        // Only this machine reaches the usual one. "0.0.0.0" stands for all that it has.
        std::string Address = "127.0.0.1";
        // 0 takes any that is free.
        std::uint16_t GatePort = 0;
        std::uint16_t GamePort = 0;
        // Of the rooms in which battles are played. Time may pass faster there, see SocketNetwork.
        std::uint16_t BattlePort = 0;
        int BattleSpeed = 1;
        Varnis::Rooms::Clock BattleClock = nullptr;
        // The versions that all who play there have to have, see Rooms::HostSettings.
        std::uint64_t BattleSchema = 0;
        std::uint64_t BattleData = 0;
        // See Connection. Clients without frames say nothing.
        std::chrono::milliseconds Silence = Connection::kSilence;
        // A server that is given those of another one goes on with its players.
        std::shared_ptr<Server::Players> Players = std::make_shared<Server::Players>();
        // The game behind the login.
        Server::Lobby::Settings Lobby = {};
        // Services that stand above this library. Called by the constructor; what they keep until the server
        // ends belongs into Lobby::Get.
        std::function<void(Services& services)> AddServices = nullptr;
    };

    // What the servers do, besides their faults.
    struct Rules {
        // What the gate answers to everybody, if it is not 200.
        std::int32_t GateCode = 200;
        // So many players wait in front of the next one. The queue moves by one in each of its steps.
        std::int32_t QueueLength = 0;
        std::int32_t QueueStepMS = 1000;
        // What the game server answers to everybody who is in the game, if it is not 200, without doing
        // anything.
        std::int32_t GameCode = 200;
        Server::Faults Faults;
        // Nobody can connect to either of the two.
        bool RefusesConnections = false;
    };

    // Takes connections when it returns. A port that is taken raises SocketException.
    LocalServer() : LocalServer(Settings()) {}
    explicit LocalServer(Settings settings);
    ~LocalServer();

    std::uint16_t GatePort() const noexcept;
    std::uint16_t GamePort() const noexcept;
    // 0 without a lobby.
    std::uint16_t BattlePort() const noexcept;
    // The entry of a server list.
    Ref<Data::ServerInfo> Info() const;

    // Holds from the next package on.
    void Change(const std::function<void(Rules& rules)>& change);
    // For everybody on the game server:
    void Kick(std::string_view reason);
    void Cut();
    // For one of them alone.
    void Cut(std::string_view account);
    void Push(const Ref<Object>& notify);
    void Request(const Ref<Object>& request, const std::function<void(const Ref<Object>& response)>& done);
    // Moves the clock of the lobby, if it stands, and does what is due by then.
    void Advance(Varnis::TimeSpan span);
    // Calls it on the server's thread, and returns behind that.
    void WithPlayers(const std::function<void(Players& players)>& action);

private:
    class Service;
    const std::unique_ptr<Service> service_;
};

}  // namespace Gate::Server
