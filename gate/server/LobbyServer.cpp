#include "gate/server/LobbyServer.h"

#include <asio/co_spawn.hpp>
#include <asio/executor_work_guard.hpp>
#include <asio/io_context.hpp>
#include <future>
#include <sys/resource.h>
#include <thread>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/net/NetworkOf.h"
#include "framework/net/Strangers.h"
#include "framework/net/TcpListener.h"
#include "gate/server/ChatHub.h"
#include "gate/server/Complaints.h"
#include "gate/server/GameServer.h"
#include "gate/server/Gatekeeper.h"
#include "gate/server/Ghosts.h"
#include "gate/server/LaterDates.h"
#include "gate/server/LogFailure.h"
#include "gate/server/LoginGate.h"
#include "gate/server/MatchRooms.h"
#include "gate/server/Saver.h"
#include "gate/server/ServerCodec.h"
#include "gate/server/Services.h"
#include "platform/engine/FreeMemory.h"

using namespace Varnis;
using asio::ip::tcp;

namespace Gate::Server {

namespace {

// Connections whose player is not known yet.
constexpr std::size_t kMostStrangers = 500;

// Raises the limit of open files. Each connection is one, and by default a process may have few.
void AllowManyFiles() {
    rlimit limit{};
    if (getrlimit(RLIMIT_NOFILE, &limit) != 0) return;
    limit.rlim_cur = limit.rlim_max;
    setrlimit(RLIMIT_NOFILE, &limit);
}

}  // namespace

class LobbyServer::Service {
public:
    explicit Service(Settings settings) : settings_(std::move(settings)) {
        AllowManyFiles();
        Engine::ReturnLargeBlocks();
        AddLogins(game_.Services);
        if (lobby_.HasTables()) {
            ForgetGhosts(lobby_);
            if (lobby_.WasAhead()) DateToNow(lobby_);
            AddAllServices(game_.Services);
            game_.OpenBattles(settings_);
        }
        if (settings_.AddServices) settings_.AddServices(game_.Services);
        Listen();
        thread_ = std::thread([this] { Work(); });
    }

    ~Service() {
        // Races end with the server. Whoever is still in one has not left it, and is paid for the rounds
        // before. Whoever only waits for one hears of the end from the next server.
        if (lobby_.HasTables())
            Run([this] {
                for (const Player* const player : lobby_.Players.All()) {
                    // One who fails must not keep the others from being paid and saved.
                    try {
                        lobby_.Get<MatchRooms>().LeaveRace(player->Id(), true);
                    } catch (...) {
                        LogFailure(std::current_exception());
                    }
                }
            });
        context_.stop();
        thread_.join();
        lobby_.Players.Save();
    }

    // Runs `action` on the server's thread, and waits for it. The caller gets what it throws.
    void Run(const std::function<void()>& action) {
        std::promise<void> done;
        lobby_.Post([&] {
            try {
                action();
                done.set_value();
            } catch (...) {
                done.set_exception(std::current_exception());
            }
        });
        done.get_future().get();
    }

    void ForEachPlayer(const std::function<void(PlayerSession&)>& action) {
        Run([&] { game_.ForEachPlayer(action); });
    }

    void Change(const std::function<void(Rules&)>& change) {
        change(rules_);
        if (rules_.RefusesConnections == (atGate_ == nullptr)) return;
        if (rules_.RefusesConnections) {
            atGate_ = nullptr;
            inGame_ = nullptr;
        } else {
            Listen();
        }
    }

    std::uint16_t GatePort() const { return settings_.GatePort; }
    std::uint16_t GamePort() const { return settings_.GamePort; }
    std::uint16_t BattlePort() const { return game_.BattlePort(); }
    Server::Lobby& Lobby() { return lobby_; }
    // An address at which clients on this machine reach the server.
    std::string Address() const {
        const bool isAny = asio::ip::make_address(settings_.Address).is_unspecified();
        return isAny ? "127.0.0.1" : settings_.Address;
    }

private:
    // Whatever fails, the server goes on for all others.
    void Work() {
        while (!context_.stopped()) {
            try {
                context_.run();
            } catch (...) {
                LogFailure(std::current_exception());
            }
        }
    }

    void Listen() {
        atGate_ = Open(settings_.GatePort, [this](Connection& connection) { gate_.Welcome(connection); });
        inGame_ = Open(settings_.GamePort, [this](Connection& connection) { game_.Welcome(connection); });
    }

    // Port 0 becomes the one that was chosen, so that the server keeps it when it opens again.
    std::unique_ptr<Net::TcpListener> Open(std::uint16_t& port, std::function<void(Connection&)> welcome) {
        auto listener = std::make_unique<Net::TcpListener>(
            context_, settings_.Address, port, [this, welcome = std::move(welcome)](tcp::socket socket) {
                const auto connection = std::make_shared<Connection>(std::move(socket), codec_, complaints_,
                                                                     rules_.Faults, settings_.Silence);
                welcome(*connection);
                connection->OnTurn = [this] { lobby_.Clock.GoOn(); };
                connection->OnTrusted = [this, known = connection.get()] { strangers_.Remove(*known); };
                if (Connection* const oldest =
                        strangers_.Add(*connection, Net::NetworkOf(connection->Address())))
                    oldest->Close();
                asio::co_spawn(context_, connection->Serve(),
                               [this, connection](const std::exception_ptr& error) {
                                   if (error != nullptr) LogFailure(error);
                                   strangers_.Remove(*connection);
                               });
            });
        port = listener->Place().port();
        return listener;
    }

    Settings settings_;
    Rules rules_;
    Complaints complaints_{Log::LoggerFactory::GetLogger("LobbyServer")};
    const Ref<const IO::IExternalizableFactory> codec_ = MakeRef<ServerCodec>();

    asio::io_context context_{1};
    // Keeps the thread running while there is nothing to wait for.
    const asio::executor_work_guard<asio::io_context::executor_type> work_{context_.get_executor()};
    Gatekeeper keeper_;
    Server::Lobby lobby_{*settings_.Players, context_, settings_.Lobby};
    Saver saver_{lobby_.Players, context_};
    LoginGate gate_{context_, lobby_, keeper_, rules_, settings_.GamePort};
    GameServer game_{lobby_, keeper_, rules_, codec_, complaints_};
    // Null while connections are refused.
    std::unique_ptr<Net::TcpListener> atGate_;
    std::unique_ptr<Net::TcpListener> inGame_;
    Net::Strangers<Connection> strangers_{kMostStrangers};
    std::thread thread_;
};

LobbyServer::LobbyServer(Settings settings) : service_(std::make_unique<Service>(std::move(settings))) {}
LobbyServer::~LobbyServer() = default;

std::uint16_t LobbyServer::GatePort() const noexcept {
    return service_->GatePort();
}
std::uint16_t LobbyServer::GamePort() const noexcept {
    return service_->GamePort();
}
std::uint16_t LobbyServer::BattlePort() const noexcept {
    return service_->BattlePort();
}

Ref<Data::ServerInfo> LobbyServer::Info() const {
    auto info = MakeRef<Data::ServerInfo>();
    info->id = ChatHub::ServerId;
    info->name = "Local";
    info->realm = "1";
    info->is_open = true;
    info->address = service_->Address() + ":" + std::to_string(GatePort());
    return info;
}

void LobbyServer::Change(const std::function<void(Rules&)>& change) {
    service_->Run([&] { service_->Change(change); });
}
void LobbyServer::Kick(std::string_view reason) {
    service_->ForEachPlayer([&](PlayerSession& player) { player.Kick(reason); });
}
void LobbyServer::Cut() {
    service_->ForEachPlayer([](PlayerSession& player) { player.Cut(); });
}
void LobbyServer::Cut(std::string_view account) {
    service_->ForEachPlayer([&](PlayerSession& player) {
        if (player.Account.Name == account) player.Cut();
    });
}
void LobbyServer::Push(const Ref<Object>& notify) {
    service_->ForEachPlayer([&](PlayerSession& player) { player.Push(notify); });
}
void LobbyServer::Request(const Ref<Object>& request, const std::function<void(const Ref<Object>&)>& done) {
    service_->ForEachPlayer([&](PlayerSession& player) { player.Request(request, done); });
}
void LobbyServer::Advance(TimeSpan span) {
    service_->Run([&] { service_->Lobby().Clock.Advance(span); });
}
void LobbyServer::WithPlayers(const std::function<void(Server::Players&)>& action) {
    service_->Run([&] { action(service_->Lobby().Players); });
}

}  // namespace Gate::Server
