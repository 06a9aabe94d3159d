#include <algorithm>
#include <atomic>
#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <exception>
#include <functional>
#include <future>
#include <iostream>
#include <optional>
#include <string>
#include <system_error>
#include <thread>
#include <unistd.h>
#include <vector>

#include "app/core/GameGlobal.h"
#include "app/game/BrokenPlayers.h"
#include "app/game/ClientHome.h"
#include "app/game/Farewell.h"
#include "app/game/Game.h"
#include "app/game/Languages.h"
#include "app/play/MatchScene.h"
#include "app/play/Options.h"
#include "app/play/UpdateServer.h"
#include "app/startup/FirstScene.h"
#include "app/startup/PlayerFolder.h"
#include "app/startup/UpdateView.h"
#include "framework/core/log/FileStreamLogger.h"
#include "framework/core/stream/FileStream.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/net/http/ResourceHttpClient.h"
#include "platform/desktop/sound/Speakers.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/scene/Widgets.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"

// The game as on a phone, with all servers that it needs on this machine. Without a display, or with options
// for a match, bots play a match, and each line in the terminal is something that the player would see.

namespace {

using namespace Varnis;
using Engine::Application;
using Kavra::Client::Engine::PathIndexer;
using Play::Options;
using Quen::PlayerFolder;

// Where earlier versions kept the player's data.
constexpr std::string_view kFormerFolder = "build/play";
// In bytes. A whole evening takes much less, unless a guest wants to fill the disk.
constexpr std::int64_t kLongestLog = 16 << 20;

// The language for all that is said before the game knows which one its player has chosen.
std::string FirstLanguage(const Options& options) {
    return options.Language.empty() ? Quen::Languages::OfMachine() : options.Language;
}

std::filesystem::path LogIn(const PlayerFolder& player) {
    return player.Path() / "log.txt";
}

// Calls `build`. When it fails, tells why and quits, since the rest of the scene would be of no use.
void BuildOrQuit(const std::function<void()>& build) {
    try {
        build();
    } catch (const std::exception& error) {
        Application::Current().Show(error.what());
        Application::Current().Quit();
    }
}

// Builds a match of bots instead of the game. All its data come from the archives. `end` is called when
// everything has been shown.
void BuildMatch(Engine::Scenes& scenes, const Options& options, const std::string& language,
                Play::Terminal& terminal, const std::function<void(bool isComplete)>& end) {
    const auto languages = LanguageManager::LoadLanguages(PathIndexer::LanguageRootDir, "lang.properties");
    const Ref<LanguageManager> texts = languages.Get(language);
    if (!texts) throw Exception("There are no texts for the language " + language);
    scenes.Create("Match")->AddComponent<Play::MatchScene>(texts, terminal, options.Match, end);
}

// Takes the first free block of three ports, so mostly the same ones at each start. Then the list of servers
// stays as it is, and there is nothing to update.
std::unique_ptr<Quen::HomeServer> MakeHome(const std::filesystem::path& lobby, const std::string& address) {
    constexpr std::uint16_t kFirstPort = 9200, kLastPort = 9227;
    const Quen::HomeServer::Settings settings{.Folder = lobby, .Address = address, .Port = kFirstPort};
    return std::make_unique<Quen::HomeServer>(settings, kLastPort);
}

// All servers that a phone would find in the network. `home` is null for a match, and for a guest of another
// lobby.
struct Servers {
    Servers(const PlayerFolder& player, const Options& options, Quen::HomeServer* home)
        : Home(home),
          Updates({.Folder = player.Cache(),
                   .GameServer = Home ? Home->Server().Info()->address.Str() : options.Server,
                   .Moderation = Moderation.Service()}) {}

    // How many guests would lose their lobby if this player left.
    int CountGuests() const { return Home ? Quen::CountGuests(*Home) : 0; }

    Quen::HomeServer* const Home;
    const Quen::ModerationServer Moderation;
    const Play::UpdateServer Updates;
};

// The logger is made here, and not in the function: loggers that are made later write to the engine's log
// themselves.
Engine::Log::Listener MakeEngineLog() {
    return [log = Log::LoggerFactory::GetLogger("Engine")](Engine::LogLevel level, const std::string& text) {
        switch (level) {
            case Engine::LogLevel::Information:
                return log->Info(text);
            case Engine::LogLevel::Warning:
                return log->Warn(text);
            case Engine::LogLevel::Error:
            case Engine::LogLevel::Assertion:
            case Engine::LogLevel::Exception:
                return log->Error(text);
        }
    };
}

Engine::Handle<Engine::Button> RetryButton() {
    const auto object = Application::Current().Scenes().Find("retry");
    return object ? object->GetComponent<Engine::Button>() : nullptr;
}

// Without a window, Enter in the terminal clicks the button to try again. Once the input is closed, the game
// quits where it would wait for that.
[[nodiscard]] Varnis::Subscription ListenForEnter() {
    static std::atomic<bool> isClosed = false;
    Engine::FrameLoop& loop = Application::Current().Loop();
    std::thread([mainThread = loop.MainThread()] {
        std::string line;
        while (std::getline(std::cin, line)) {
            mainThread->Post([] {
                if (const auto retry = RetryButton()) retry->Click();
            });
        }
        isClosed = true;
    }).detach();
    return loop.On(Engine::Phase::LateUpdate, [] {
        const auto retry = isClosed ? RetryButton() : nullptr;
        if (retry && retry->IsVisible()) Application::Current().Quit();
    });
}

std::atomic<int> interrupt = 0;  // the signal that has come, or 0

// Ctrl+C closes the game as the window does, and so do the end of the terminal and of the machine's session.
// Those two are not the player's wish, so his own lobby (`isHome`) excuses him from his race. Only while
// guests are in the lobby, the first Ctrl+C shows a warning instead. A game that does not answer any more
// ends at once.
[[nodiscard]] Varnis::Subscription ListenForInterrupts(std::function<int()> countGuests, bool isHome,
                                                       Ref<LanguageManager> texts) {
    const auto hear = [](int signal) {
        // A terminal or a session that ends sends several signals at once. Only Ctrl+C can mean "at once".
        if (interrupt.exchange(signal) == 0 || signal != SIGINT) return;
        std::signal(signal, SIG_DFL);
        static_cast<void>(std::raise(signal));
    };
    for (const int kind : {SIGINT, SIGTERM, SIGHUP})
        if (std::signal(kind, hear) == SIG_IGN) std::signal(kind, SIG_IGN);  // as under nohup
    return Application::Current().Loop().On(
        Engine::Phase::LateUpdate, [countGuests, isHome, texts, isWarned = false]() mutable {
            const int signal = interrupt.exchange(0);
            if (signal == 0) return;
            const int guests = countGuests();
            if (signal != SIGINT || guests == 0 || std::exchange(isWarned, true))
                return Quen::LeaveGame(isHome && signal != SIGINT);
            Application::Current().Show(texts->GetFormatString("play_guests", guests));
        });
}

// Null when the machine has no such thing; then a line in the terminal says why, in the text `without`.
template <class T, class... Arguments>
std::shared_ptr<T> TryMake(const LanguageManager& texts, std::string_view without,
                           const Arguments&... arguments) {
    try {
        return std::make_shared<T>(arguments...);
    } catch (const std::runtime_error& error) {
        std::cout << texts.GetFormatString(without, std::string(error.what())) << '\n';
        return nullptr;
    }
}

// Reads a file from the disk, not from an archive.
std::vector<std::byte> ReadFile(const std::filesystem::path& file) {
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(file);
    const auto all = std::as_bytes(std::span(bytes));
    return {all.begin(), all.end()};
}

// Shows why the game cannot start, and true when the player wants to try again.
bool AskForAnotherTry(const std::string& problem, const std::string& help, const std::string& language) {
    const std::shared_ptr<Window::IWindow> window =
        TryMake<Desktop::SystemWindow>(*Quen::Languages::TextsOf(language), "play_no_window",
                                       Desktop::SystemWindow::Settings{.title = "Party"});
    if (!window) return false;
    Application application({.window = window, .show = [](const std::string&) {}});
    const Render::Painter painter(OpenGl::MakeDevice());
    bool triesAgain = false;
    Varnis::Subscription retry;
    application.Scenes().Register(0, [&](Engine::Scenes& scenes) {
        const auto screen = Quen::FirstScene().Build(scenes);
        // Only the widgets of the screen are needed, not its update.
        screen->SetEnabled(false);
        screen->m_State->SetText(problem);
        screen->m_Content->SetText(help);
        screen->m_BtnRetry->SetVisible(true);
        retry = screen->m_BtnRetry->OnClick([&] {
            triesAgain = true;
            application.Quit();
        });
        const auto read = [](const std::string& name) { return ReadFile("build/art/res/" + name); };
        scenes.Create("UpdateView")->AddComponent<Quen::UpdateView>(screen, read, language);
    });
    application.Scenes().Load(0);
    application.Loop().Run();
    return triesAgain;
}

// Tells the player that the game cannot use his folder, and true when he wants to try again.
bool AskForAnotherTry(const PlayerFolder::ClosedException& error, const Options& options) {
    const std::string language = FirstLanguage(options);
    const Ref<LanguageManager> texts = Quen::Languages::TextsOf(language);
    const std::string problem = texts->GetString(error.IsDiskFull ? "play_full" : "play_closed");
    const std::string help = texts->GetFormatString(error.IsDiskFull ? "play_full_help" : "play_closed_help",
                                                    error.Place.string());
    std::cerr << "play: " << problem << ' ' << help << '\n';
    return AskForAnotherTry(problem, help, language);
}

// Null when the folder cannot be used, after the player was told so.
std::unique_ptr<PlayerFolder> OpenPlayerFolder(const Options& options) {
    while (true) {
        try {
            auto folder = std::make_unique<PlayerFolder>();
            folder->TakeOver(kFormerFolder);
            return folder;
        } catch (const PlayerFolder::ClosedException& error) {
            if (!AskForAnotherTry(error, options)) return nullptr;
        }
    }
}

// The first scene, which keeps the game's data current. `package` has what its screen needs before that.
void BuildUpdate(Engine::Scenes& scenes, const std::filesystem::path& package, const std::string& language,
                 bool isShown) {
    const Quen::FirstScene scene{
        .IsFullPackage = true,
        .mpqName = std::string(Play::UpdateServer::kPackagedArchive),
        .States = language == "en" ? Quen::MPQVersion::English : Quen::MPQVersion::Chinese};
    const auto screen = scene.Build(scenes);
    if (!isShown) return;
    const auto read = [package](const std::string& name) { return ReadFile(package / "Update/res" / name); };
    scenes.Create("UpdateView")->AddComponent<Quen::UpdateView>(screen, read, language);
}

void BeginGame(Quen::Game& game, const Servers& servers, const LanguageManager& texts) {
    game.Start();
    Quen::AskBeforeClosing([&servers] { return servers.CountGuests(); });
    if (!servers.Home) return;
    Quen::TellOfBrokenPlayers(*servers.Home);
    // Said last, since an update fills the terminal.
    std::cout << servers.Home->TellHowToVisit("./play", texts) << std::flush;
}

// Returns the exit code: 0 when the player has left, or when the match came to its end. `home` comes from an
// earlier try, or is made here.
int Run(Options options, const PlayerFolder& player, std::unique_ptr<Quen::HomeServer>& home) {
    // The servers start while the window and the graphics device are made, and outlive the application.
    std::optional<Servers> servers;
    std::future<void> start = std::async(std::launch::async, [&] {
        if (!home && !options.WantsMatch && options.Server.empty())
            home = MakeHome(player.Lobby(), options.Address);
        servers.emplace(player, options, home.get());
    });
    const Ref<LanguageManager> firstTexts = Quen::Languages::TextsOf(FirstLanguage(options));
    const std::shared_ptr<Window::IWindow> window =
        TryMake<Desktop::SystemWindow>(*firstTexts, options.MeetsOthers ? "play_no_window" : "play_only_bots",
                                       Desktop::SystemWindow::Settings{.title = "Party"});
    if (!window && options.MeetsOthers) throw Exception(firstTexts->GetString("play_needs_window"));
    const bool isGame = window && !options.WantsMatch;
    std::cout << firstTexts->GetFormatString("play_log", LogIn(player).string()) << '\n';
    options.Match.Recording = player.Path() / "match.replay";
    options.Match.IsShown = window != nullptr;
    if (!options.Match.Speed) options.Match.Speed = window ? 1 : isatty(STDOUT_FILENO) ? 8 : 0;

    const std::filesystem::path package = Play::UpdateServer::PackageIn(player.Cache());
    Play::Terminal terminal;
    Quen::Game game(
        {.Machine = {.packagedData = package,
                     .persistentData = player.Phone(),
                     .keys = player.Path(),
                     .window = window,
                     .speakers = window ? TryMake<Desktop::Speakers>(*firstTexts, "play_no_sound") : nullptr,
                     .show = [&](const std::string& line) { terminal.Print(line); },
                     .log = MakeEngineLog(),
                     .arguments = options.Arguments},
         .Language = options.Language});
    Application& application = Application::Current();
    const std::unique_ptr<Render::Painter> painter =
        window ? std::make_unique<Render::Painter>(OpenGl::MakeDevice()) : nullptr;
    start.get();
    const std::string language = Quen::GameGlobal::ClientLanguageKey();
    const Ref<LanguageManager> texts = Quen::Languages::TextsOf(language);
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());
    application.Scenes().Register(
        0, [&](Engine::Scenes& scenes) { BuildUpdate(scenes, package, language, window != nullptr); });
    bool isComplete = false;
    application.Scenes().Register(1, [&](Engine::Scenes& scenes) {
        BuildOrQuit([&] {
            if (isGame) {
                BeginGame(game, *servers, *texts);
                isComplete = true;
                return;
            }
            BuildMatch(scenes, options, language, terminal, [&](bool isGood) {
                isComplete = isGood;
                application.Quit();
            });
        });
    });
    application.Scenes().Load(0);
    const Varnis::Subscription input = window ? Varnis::Subscription() : ListenForEnter();
    const Varnis::Subscription interrupts =
        isGame ? ListenForInterrupts([&] { return servers->CountGuests(); }, servers->Home != nullptr, texts)
               : Varnis::Subscription();
    application.Loop().Run();
    if (!isComplete) application.Quit(1);
    return application.ExitCode();
}

// Returns the exit code.
int Start(const Options& options) {
    try {
        PlayerFolder::ActAsItsOwner();
        const std::unique_ptr<PlayerFolder> player = OpenPlayerFolder(options);
        if (!player) return 1;
        // The open log also locks the folder for other starts of the game.
        Log::LoggerFactory::SetFactory(MakeRef<Log::FileStreamLogFactory>(
            MakeRef<IO::FileStream>(LogIn(*player), IO::FileMode::Create), kLongestLog));
        IO::DefaultResourceLoader::SetHttp(MakeRef<Http::ResourceHttpClient>());
        // The next try takes the same one: another one would not know any more that its players were broken.
        std::unique_ptr<Quen::HomeServer> home;
        while (true) {
            try {
                return Run(options, *player, home);
            } catch (const IO::DiskFullException&) {  // a first start needs more room than later ones
                if (!AskForAnotherTry({player->Path(), ENOSPC}, options)) return 1;
            } catch (const std::system_error& error) {  // folders and links need room, too
                const PlayerFolder::ClosedException closed(player->Path(), error.code().value());
                if (!closed.IsDiskFull) throw;
                if (!AskForAnotherTry(closed, options)) return 1;
            }
        }
    } catch (const IO::FileInUseException&) {
        std::cerr << "play: "
                  << Quen::Languages::TextsOf(FirstLanguage(options))->GetString("play_runs_already") << '\n';
        return 1;
    }
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> typed(arguments + 1, arguments + count);
    if (std::ranges::any_of(typed, [](const auto& word) { return word == "-h" || word == "--help"; })) {
        std::cout << Play::Usage;
        return 0;
    }
    try {
        return Start(Play::ReadOptions(typed));
    } catch (const Play::UsageException& error) {
        std::cerr << "play: " << error.what() << "\n\n" << Play::Usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "play: " << error.what() << '\n';
        return 1;
    }
}
