#include <filesystem>
#include <iostream>
#include <string>

#include "app/battle/runtime/FightBaseDebug.h"
#include "app/game/HomeServer.h"
#include "app/game/StartClient.h"
#include "framework/engine/PathIndexer.h"
#include "framework/net/http/EngineWebClient.h"
#include "platform/desktop/sound/Speakers.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/Application.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tools/race/Race.h"
#include "tools/race/WholeMatch.h"

namespace {

constexpr std::string_view Usage =
    R"(race        a whole match among bots, in the game as it is, beside servers of its own
race MAP    a round on one map of data/battle/Map, as "MillRace", or of its obstacles, as "Hammer"

W, A, S and D or the arrows run, Space jumps, the right mouse button turns the camera. Until you touch a key, somebody plays for you.
)";

// Null on a machine without sound.
std::shared_ptr<Sound::ISpeakers> FindSpeakers() {
    try {
        return std::make_shared<Desktop::Speakers>();
    } catch (const std::runtime_error& error) {
        std::cout << "You will hear nothing: " << error.what() << "\n";
        return nullptr;
    }
}

void RunOneCourse(Engine::Application& application, const std::string& map) {
    using Kavra::Client::Engine::PathIndexer;
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
    Fight::FightBase::Creat<Fight::FightBaseDebug>();
    const Simulation::Course course = Race::FindCourse(map);
    application.Scenes().Register(0, [course](Engine::Scenes& scenes) { Race::Build(scenes, course); });
    application.Scenes().Load(0);
    application.Loop().Run();
}

void RunWholeMatch(Engine::Application& application) {
    Quen::HomeServer home({.Folder = "build/race"});
    application.Scenes().Register(0, [&](Engine::Scenes& scenes) {
        Quen::StartClient(scenes);
        const auto player = scenes.Create("Player");
        player->KeepAcrossScenes();
        player->AddComponent<Race::WholeMatch>(home);
    });
    application.Scenes().Load(0);
    application.Loop().Run();
}

void Run(const std::string& map) {
    const auto window =
        std::make_shared<Desktop::SystemWindow>(Desktop::SystemWindow::Settings{.title = "Race"});
    Engine::Application application({.isDebugBuild = true,
                                     .data = std::filesystem::absolute("build"),
                                     .persistentData = std::filesystem::absolute("build/race/phone"),
                                     .window = window,
                                     .webClient = std::make_shared<Varnis::Http::EngineWebClient>(),
                                     .speakers = FindSpeakers()});
    const Render::Painter painter(OpenGl::MakeDevice());
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());
    map.empty() ? RunWholeMatch(application) : RunOneCourse(application, map);
}

}  // namespace

int main(int count, char** arguments) {
    const std::string map = count > 1 ? arguments[1] : "";
    if (map.starts_with("-")) {
        std::cout << Usage;
        return 0;
    }
    try {
        Run(map);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "race: " << error.what() << "\n";
        return 1;
    }
}
