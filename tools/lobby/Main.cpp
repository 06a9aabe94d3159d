#include <filesystem>
#include <iostream>
#include <optional>
#include <sstream>
#include <string>
#include <string_view>
#include <thread>

#include "app/core/GameGlobal.h"
#include "app/game/Game.h"
#include "app/game/Languages.h"
#include "app/game/LobbyAddress.h"
#include "framework/core/util/NumberText.h"
#include "gate/server/Goods.h"
#include "platform/desktop/sound/Speakers.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "protocol/data/TaskEnums.schema.h"

namespace {

using Gate::Server::LobbyServer;

constexpr std::string_view kUsage =
    R"(lobby [OPTION...] [LANGUAGE]        the client in a window, with a lobby on this machine; LANGUAGE is en or zh_cn

    --address ADDRESS    of this machine in its network: others can come in, too; otherwise nobody else can
    --server HOST:PORT   joins somebody else's lobby

Five quick clicks at one place open the log. Players are kept in build/lobby. While it runs, you can type what happens to everybody in the game:

    cut                  the connections end without a word
    connections on|off   clients can connect, or not
    give ITEM [COUNT]    everybody gets it, by its number in the design tables
)";

void Give(LobbyServer& server, std::istringstream& words) {
    std::int32_t item = 0;
    std::int64_t count = 1;
    words >> item >> count;
    server.WithPlayers([&](Gate::Server::Players& players) {
        for (Gate::Server::Player* const player : players.All())
            Gate::Server::Bags::Give(*player, {item, count == 0 ? 1 : count},
                                     Kavra::Data::ItemSourceEnum::GM);
    });
}

void Follow(LobbyServer& server, const std::string& line) {
    std::istringstream words(line);
    std::string order;
    std::string value;
    if (!(words >> order)) return;
    if (order == "cut") {
        server.Cut();
    } else if (order == "connections" && words >> value) {
        server.Change([&](LobbyServer::Rules& rules) { rules.RefusesConnections = value == "off"; });
    } else if (order == "give") {
        Give(server, words);
    } else {
        std::cout << kUsage;
    }
}

struct Options {
    std::string Language;
    std::string Address = "127.0.0.1";
    std::string Server;
};

// Without a value if a word is unknown.
std::optional<Options> ReadOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        const bool isAddress = word == "--address", isServer = word == "--server";
        if ((isAddress || isServer) && ++i == count) return {};
        if (isAddress)
            options.Address = Quen::LobbyAddress::OfHost(arguments[i]);
        else if (isServer)
            options.Server = Quen::LobbyAddress::OfGuest(arguments[i]);
        else if (word.starts_with("-"))
            return {};
        else
            options.Language = word;
    }
    return options;
}

void Run(const Options& options) {
    // A fixed port for players on other machines, who have to know it.
    constexpr std::uint16_t port = 9100;
    const bool isAlone = options.Address == "127.0.0.1", isHost = options.Server.empty();
    Quen::Game game({.Machine = {.isDebugBuild = true,
                                 .persistentData = std::filesystem::absolute("build/lobby/phone"),
                                 .keys = std::filesystem::absolute("build/lobby/keys"),
                                 .window = std::make_shared<Desktop::SystemWindow>(
                                     Desktop::SystemWindow::Settings{.title = "Party"}),
                                 .speakers = Desktop::Speakers::Find()},
                     .Lobby = {.Folder = "build/lobby",
                               .Address = options.Address,
                               .Port = isAlone ? std::uint16_t{0} : port},
                     .Server = options.Server,
                     .Language = options.Language});
    Engine::Application& application = Engine::Application::Current();
    const Render::Painter painter(OpenGl::MakeDevice());
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());

    if (isHost) {
        std::cout << game.Lobby().TellHowToVisit(
                         "tools/run lobby", *Quen::Languages::TextsOf(Quen::GameGlobal::ClientLanguageKey()))
                  << std::flush;
        std::thread([mainThread = application.Loop().MainThread(), &game] {
            for (std::string line; std::getline(std::cin, line);)
                mainThread->Post([line, &game] { Follow(game.Lobby().Server(), line); });
        }).detach();
    }
    game.Start();
    application.Loop().Run();
}

}  // namespace

int main(int count, char** arguments) {
    try {
        const std::optional<Options> options = ReadOptions(count, arguments);
        if (!options) {
            std::cout << kUsage;
            return 0;
        }
        Run(*options);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "lobby: " << error.what() << "\n";
        return 1;
    }
}
