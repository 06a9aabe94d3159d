#include <atomic>
#include <exception>
#include <functional>
#include <iostream>
#include <string>
#include <thread>
#include <unistd.h>

#include "app/play/GroundFloor.h"
#include "app/play/LocalServer.h"
#include "app/play/MatchScene.h"
#include "app/startup/FirstScene.h"
#include "app/startup/UpdateView.h"
#include "framework/archive/ArchiveAssembly.h"
#include "framework/core/log/FileStreamLogger.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/core/util/NumberText.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/net/http/EngineWebClient.h"
#include "framework/net/http/ResourceHttpClient.h"
#include "platform/desktop/sound/Speakers.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/scene/Widgets.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/publisher/SdkStandIn.h"
#include "platform/render/Painter.h"
#include "protocol/messages/gate/ServerList.h"
#include "simulation/headless/ReplayFile.h"

// The game as on a phone, in a terminal: each line is something that the player would see.

namespace {

using namespace Varnis;
using Engine::Application;
using Kavra::Client::Engine::PathIndexer;

constexpr std::string_view kFolder = "build/play";

struct Options {
    std::vector<std::string> Arguments;
    std::string Language = "en";
    Play::MatchOptions Match;
};

// Nobody would see the rest of a scene that cannot be built.
void BuildOrQuit(const std::function<void()>& build) {
    try {
        build();
    } catch (const std::exception& error) {
        Application::Current().Show(error.what());
        Application::Current().Quit();
    }
}

// The second scene. Everything in it comes from the archives. `end` is called when it has shown all.
void BuildSecondScene(Engine::Scenes& scenes, const Options& options, Play::Terminal& terminal,
                      const std::function<void(bool isComplete)>& end) {
    const auto languages = LanguageManager::LoadLanguages(PathIndexer::LanguageRootDir, "lang.properties");
    const Ref<LanguageManager> texts = languages.Get(options.Language);
    if (!texts) throw Exception("There are no texts for the language " + options.Language);
    const Gate::Data::ServerMap servers = Gate::Data::LoadServerList(PathIndexer::ServerURL);
    for (const auto& server : servers.Values())
        Application::Current().Show(
            texts->GetFormatString("play_server", server->name, server->address, PathIndexer::ServerURL));
    const auto buildMatch = [&scenes, &options, &terminal, texts, end] {
        scenes.Create("Match")->AddComponent<Play::MatchScene>(texts, terminal, options.Match, end);
    };
    // It has nothing to show but lines.
    if (options.Match.IsShown) return buildMatch();
    scenes.Create("GroundFloor")->AddComponent<Play::GroundFloor>(texts, [buildMatch] {
        BuildOrQuit(buildMatch);
    });
}

// Loggers that somebody asks for while the game runs write to the engine's log, so this one is made before.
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

// Enter is a tap on the button that asks for another try. When nobody can press it any more, the game ends
// where it would wait for that.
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

// Who has it has the whole folder.
Ref<IO::FileStream> CreateLog() {
    try {
        return MakeRef<IO::FileStream>(std::string(kFolder) + "/log.txt", IO::FileMode::Create);
    } catch (const IOException& error) {
        throw IOException(std::string(error.what()) + " (only one ./play at a time can run here)");
    }
}

// Null, after a line that says why, when the machine has no such thing.
template <class T, class... Arguments>
std::shared_ptr<T> TryMake(std::string_view without, const Arguments&... arguments) {
    try {
        return std::make_shared<T>(arguments...);
    } catch (const std::runtime_error& error) {
        std::cout << without << ": " << error.what() << '\n';
        return nullptr;
    }
}

// Returns the exit code: 0 when it came to the end of the second scene.
int Run(Options options) {
    const std::filesystem::path folder = std::filesystem::absolute(kFolder);
    const Play::LocalServer server(folder);
    std::cout << "The update server is at " << server.Address() << ", the log in " << kFolder
              << "/log.txt. Enter taps \"retry\" when it is shown.\n";

    const std::shared_ptr<Window::IWindow> window = TryMake<Desktop::SystemWindow>(
        "The game plays in this terminal alone", Desktop::SystemWindow::Settings{.title = "Party"});
    options.Match.IsShown = window != nullptr;
    if (!options.Match.Speed) options.Match.Speed = window ? 1 : isatty(STDOUT_FILENO) ? 8 : 0;

    const auto readPackaged = [&](const std::string& name) {
        const std::vector<std::uint8_t> bytes =
            IO::ReadAllBytes(std::filesystem::path(server.Package()) / "Update/res" / name);
        const auto all = std::as_bytes(std::span(bytes));
        return std::vector(all.begin(), all.end());
    };
    const auto loadPhoneFont = [&] {
        const auto bundle =
            Application::Current().Bundles().Load(Engine::ByteSource(readPackaged("font/game.ab")));
        return bundle->Find<Engine::FontAsset>("game")->Font;
    };
    Play::Terminal terminal;
    Application application(
        {.platform = Engine::Platform::Android,
         .packagedData = server.Package(),
         .persistentData = folder / "phone",
         .window = window,
         .webClient = std::make_shared<Http::EngineWebClient>(),
         .speakers = window ? TryMake<Desktop::Speakers>("It plays without sound") : nullptr,
         .java = std::make_shared<Publisher::SdkStandIn>(Publisher::SdkStandIn::AgreeToAll, loadPhoneFont),
         .show = [&](const std::string& line) { terminal.Print(line); },
         .log = MakeEngineLog(),
         .arguments = options.Arguments});
    const std::unique_ptr<Render::Painter> painter =
        window ? std::make_unique<Render::Painter>(OpenGl::MakeDevice()) : nullptr;
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());
    application.Scenes().Register(0, [&](Engine::Scenes& scenes) {
        const Quen::FirstScene scene{.IsFullPackage = true,
                                     .mpqName = std::string(Play::LocalServer::kPackagedArchive)};
        const auto screen = scene.Build(scenes);
        if (!window) return;
        scenes.Create("UpdateView")->AddComponent<Quen::UpdateView>(screen, readPackaged, options.Language);
    });
    bool isComplete = false;
    application.Scenes().Register(1, [&](Engine::Scenes& scenes) {
        BuildOrQuit([&] {
            BuildSecondScene(scenes, options, terminal, [&](bool isGood) {
                isComplete = isGood;
                application.Quit();
            });
        });
    });
    application.Scenes().Load(0);
    const Varnis::Subscription input = ListenForEnter();
    application.Loop().Run();
    if (!isComplete) application.Quit(1);
    return application.ExitCode();
}

constexpr std::string_view Usage =
    R"(play [LANGUAGE] [OPTION...]    starts the game and plays a match of three rounds

  LANGUAGE         en or zh_cn; en otherwise
  --seed NUMBER    another match; 1 otherwise
  --speed NUMBER   so many times faster than real time, or 0 for as fast as this machine can; otherwise 1 in a
                   window, 8 in a terminal, and 0 elsewhere
  --replay FILE    plays a recorded match again, and checks that it comes out the same
)";

struct UsageError {
    std::string Text;
};

Options ReadOptions(const std::vector<std::string>& arguments) {
    Options options;
    options.Arguments = arguments;
    options.Match.Recording = std::string(kFolder) + "/match.replay";
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& option = arguments[i];
        if (!option.starts_with("-")) {
            options.Language = option;
            continue;
        }
        if (option != "--seed" && option != "--speed" && option != "--replay")
            throw UsageError{"there is no option " + option};
        if (++i == arguments.size()) throw UsageError{"something is missing behind " + option};
        if (option == "--replay") {
            options.Match.Replay =
                std::make_shared<std::vector<std::uint8_t>>(Simulation::LoadReplay(arguments[i]));
            continue;
        }
        int& number = option == "--seed" ? options.Match.Seed : options.Match.Speed.emplace();
        if (!TryParseNumber(arguments[i], number) || number < 0)
            throw UsageError{"\"" + arguments[i] + "\" is no number from 0 on"};
    }
    return options;
}

}  // namespace

int main(int count, char** arguments) {
    if (count > 1 && std::string_view(arguments[1]) == "--help") {
        std::cout << Usage;
        return 0;
    }
    try {
        const Options options = ReadOptions({arguments + 1, arguments + count});
        std::filesystem::create_directories(kFolder);
        Log::LoggerFactory::SetFactory(MakeRef<Log::FileStreamLogFactory>(CreateLog()));
        ReflectionUtil::RegistAssembly(MPQ::ArchiveAssembly());
        IO::DefaultResourceLoader::SetHttp(MakeRef<Http::ResourceHttpClient>());
        return Run(options);
    } catch (const UsageError& error) {
        std::cerr << "play: " << error.Text << "\n\n" << Usage;
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "play: " << error.what() << '\n';
        return 1;
    }
}
