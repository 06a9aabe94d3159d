#include "app/game/HomeServer.h"

#include <utility>

#include "app/core/GameGlobal.h"
#include "app/game/Languages.h"
#include "app/game/LobbyAddress.h"
#include "app/game/Types.h"
#include "framework/core/util/Format.h"
#include "framework/net/IPUtil.h"
#include "framework/net/SocketException.h"
#include "gate/server/News.h"
#include "protocol/codec/Serializer.h"
#include "simulation/model/text/BattleData.h"
#include "simulation/obstacles/RulesDefinition.h"

namespace Quen {

namespace fs = std::filesystem;

using Gate::Server::LobbyServer;
using Kavra::Data::GameDataManager;

namespace {

// Read once for all servers of a process.
std::shared_ptr<const GameDataManager> Tables() {
    static const auto& tables = *new std::shared_ptr<const GameDataManager>(
        std::make_shared<GameDataManager>(Varnis::MakeRef<Kavra::Gen::Client::Serializer>(), "data", false));
    return tables;
}

// Two servers with one folder would overwrite each other's players.
Varnis::Ref<Varnis::IO::FileStream> LockPlayers(const HomeServer::Settings& settings) {
    fs::create_directories(settings.Folder);
    if (!settings.KeepsPlayers) return nullptr;
    return Varnis::MakeRef<Varnis::IO::FileStream>(settings.Folder / "players.lock",
                                                   Varnis::IO::FileMode::Create);
}

LobbyServer::Settings SettingsOf(const HomeServer::Settings& settings) {
    RegisterTypes();
    LobbyServer::Settings server;
    server.Address = settings.Address;
    server.BattleSpeed = settings.BattleSpeed;
    server.BattleClock = settings.BattleClock;
    server.Silence = settings.Silence;
    server.BattleSchema = Simulation::RulesDefinition(".").Schema();
    server.BattleData = Simulation::DigestOf(Simulation::LoadBattleFiles("data/battle"));
    server.Lobby = {.Tables = Tables(),
                    .Texts = Varnis::LanguageManager::LoadLanguages(Languages::Folder, "lang.properties"),
                    .StandsAt = settings.StandsAt};
    if (settings.KeepsPlayers)
        server.Players = std::make_shared<Gate::Server::Players>(settings.Folder / "players");
    return server;
}

LobbyServer Open(LobbyServer::Settings settings, std::uint16_t port) {
    settings.GatePort = port;
    if (port != 0) {
        settings.GamePort = port + 1;
        settings.BattlePort = port + 2;
    }
    return LobbyServer(std::move(settings));
}

// Reads the players only once: a second time, nothing would tell any more that their file was broken.
LobbyServer Open(const HomeServer::Settings& settings, std::uint16_t lastPort) {
    const LobbyServer::Settings server = SettingsOf(settings);
    if (lastPort == 0) return Open(server, settings.Port);
    for (std::uint16_t port = settings.Port; port <= lastPort; port += 3) {
        try {
            return Open(server, port);
        } catch (const Varnis::Net::SocketException&) {  // another program has one of them
        }
    }
    return Open(server, 0);
}

}  // namespace

HomeServer::HomeServer(const Settings& settings, std::uint16_t lastPort)
    : address_(settings.Address), lock_(LockPlayers(settings)), server_(Open(settings, lastPort)) {}

void HomeServer::GiveRole(const std::string& name) {
    const std::string language = GameGlobal::ClientLanguageKey();
    server_.WithPlayers([&](Gate::Server::Players& players) {
        Gate::Server::Account& account = players.GetOrAdd(name);
        if (account.Roles->Count() > 0) return;
        account.Language = language;
        players.Lobby().On<Gate::Server::RoleBegan>()(players.AddRole(account, name, 0),
                                                      Gate::Server::RoleBegan{});
    });
}

std::string HomeServer::TellHowToVisit(std::string_view program, const Varnis::LanguageManager& texts) const {
    const Varnis::Net::IPAddress address = asio::ip::make_address(address_);
    if (address.is_loopback()) return "";
    const std::string command =
        Varnis::Format("{0} --server {1}:{2}", program,
                       address.is_unspecified() ? LobbyAddress::InNetwork() : address_, server_.GatePort());
    return texts.GetFormatString("play_visit", command) + "\n" +
           texts.GetFormatString("play_ports", server_.GatePort(), server_.GamePort(), server_.BattlePort()) +
           "\n" + texts.GetString("play_free") + "\n";
}

}  // namespace Quen
