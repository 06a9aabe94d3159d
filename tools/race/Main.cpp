#include <iostream>
#include <string>

#include "app/battle/runtime/FightBaseDebug.h"
#include "framework/engine/PathIndexer.h"
#include "platform/desktop/sound/Speakers.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/Application.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tools/race/Race.h"

namespace {

constexpr std::string_view Usage =
    R"(race MAP    a round on one map of data/battle/Map, as "MillRace", or of its obstacles, as "Hammer"

W, A, S and D or the arrows run, Space jumps, the right mouse button turns the camera. Untouched, somebody plays for you.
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

void Run(const std::string& map) {
    using Kavra::Client::Engine::PathIndexer;
    const auto window =
        std::make_shared<Desktop::SystemWindow>(Desktop::SystemWindow::Settings{.title = map});
    Engine::Application application({.isDebugBuild = true, .window = window, .speakers = FindSpeakers()});
    const Render::Painter painter(OpenGl::MakeDevice());
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
    Fight::FightBase::Creat<Fight::FightBaseDebug>();
    const Simulation::Course course = Race::FindCourse(map);
    application.Scenes().Register(0, [course](Engine::Scenes& scenes) { Race::Build(scenes, course); });
    application.Scenes().Load(0);
    application.Loop().Run();
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 2 || std::string_view(arguments[1]).starts_with("-")) {
        std::cout << Usage;
        return count == 2 ? 0 : 2;
    }
    try {
        Run(arguments[1]);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "race: " << error.what() << "\n";
        return 1;
    }
}
