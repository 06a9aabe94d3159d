#include <exception>
#include <iostream>
#include <string>
#include <thread>

#include "app/play/GroundFloor.h"
#include "app/play/LocalServer.h"
#include "app/startup/FirstScene.h"
#include "framework/archive/ArchiveAssembly.h"
#include "framework/core/log/FileStreamLogger.h"
#include "framework/core/log/LazyLogger.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/types/TypeRegistry.h"
#include "framework/engine/PathIndexer.h"
#include "framework/io/DefaultResourceLoader.h"
#include "framework/net/http/EngineWebClient.h"
#include "framework/net/http/ResourceHttpClient.h"
#include "platform/engine/scene/Widgets.h"
#include "platform/publisher/SdkStandIn.h"

// The game as on a phone, in a terminal: each line is something that the player would see.

namespace {

using namespace Varnis;
using Engine::Application;
using Kavra::Client::Engine::PathIndexer;

constexpr std::string_view kFolder = "build/play";

// The second scene. Everything in it comes from the archives.
void BuildSecondScene(Engine::Scenes& scenes, const std::string& language) {
    const auto languages = LanguageManager::LoadLanguages(PathIndexer::LanguageRootDir, "lang.properties");
    const Ref<LanguageManager> texts = languages.Get(language);
    if (!texts) {
        Application::Current().Show("There are no texts for the language " + language);
        Application::Current().Quit();
        return;
    }
    scenes.Create("GroundFloor")->AddComponent<Play::GroundFloor>(texts);
}

void WriteLog(Engine::LogLevel level, const std::string& text) {
    static auto& log = *new Log::LazyLogger("Engine");
    switch (level) {
        case Engine::LogLevel::Information:
            return log.Info(text);
        case Engine::LogLevel::Warning:
            return log.Warn(text);
        case Engine::LogLevel::Error:
            return log.Error(text);
    }
}

// Enter is a tap on the button that asks for another try.
void ListenForEnter() {
    std::thread([mainThread = Application::Current().Loop().MainThread()] {
        std::string line;
        while (std::getline(std::cin, line)) {
            mainThread->Post([] {
                const auto retry = Application::Current().Scenes().Find("retry");
                if (retry) retry->GetComponent<Engine::Button>()->Click();
            });
        }
    }).detach();
}

void Run(const std::string& language) {
    const std::filesystem::path folder = std::filesystem::absolute(kFolder);
    const Play::LocalServer server(folder);
    std::cout << "The update server is at " << server.Address() << ", the log in " << kFolder
              << "/log.txt.\n";

    Application application({.platform = Engine::Platform::Android,
                             .packagedData = server.Package(),
                             .persistentData = folder / "phone",
                             .webClient = std::make_shared<Http::EngineWebClient>(),
                             .java = std::make_shared<Publisher::SdkStandIn>(),
                             .log = WriteLog});
    application.Scenes().Register(0, [](Engine::Scenes& scenes) {
        const Quen::FirstScene scene{.IsFullPackage = true,
                                     .mpqName = std::string(Play::LocalServer::kPackagedArchive)};
        scene.Build(scenes);
    });
    application.Scenes().Register(1,
                                  [language](Engine::Scenes& scenes) { BuildSecondScene(scenes, language); });
    application.Scenes().Load(0);
    ListenForEnter();
    application.Loop().Run();
}

}  // namespace

int main(int count, char** arguments) {
    try {
        std::filesystem::create_directories(kFolder);
        const auto log = MakeRef<IO::FileStream>(std::string(kFolder) + "/log.txt", IO::FileMode::Create);
        Log::LoggerFactory::SetFactory(MakeRef<Log::FileStreamLogFactory>(log));
        ReflectionUtil::RegistAssembly(MPQ::ArchiveAssembly());
        IO::DefaultResourceLoader::SetHttp(MakeRef<Http::ResourceHttpClient>());
        Run(count > 1 ? arguments[1] : "en");
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
