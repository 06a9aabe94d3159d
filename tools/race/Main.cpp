/*
 * Starts the game in a window of the desktop, either as a whole match or on a single course. The
 * first argument decides: none leads to RunWholeMatch, a name to RunOneCourse. Both create the
 * application first, then the Screen that draws it, then the contents, and stay in the loop until
 * it ends. Paths are relative, so the program has to start in the folder that contains data and
 * build.
 */
#include <filesystem>
#include <iostream>
#include <string>

#include "app/battle/runtime/FightBaseDebug.h"
#include "app/game/Game.h"
#include "framework/engine/PathIndexer.h"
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

// What both need besides data: a window that shows what the application draws.
struct Screen {
    // Needs a current application, so a Screen is created after it. As a later local variable it
    // is also destroyed first.
    Screen() { Engine::Application::Current().Quality() = Engine::Quality::For(Engine::Machine::Describe()); }
    const Render::Painter Painter{OpenGl::MakeDevice()};
};

void RunOneCourse(Engine::Application::Settings machine, const std::string& map) {
    using Kavra::Client::Engine::PathIndexer;
    Engine::Application application(std::move(machine));
    const Screen screen;
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
    Fight::FightBase::Creat<Fight::FightBaseDebug>();
    const Simulation::Course course = Race::FindCourse(map);
    // The course is copied into the function, which builds the scene when scene 0 is loaded.
    application.Scenes().Register(0, [course](Engine::Scenes& scenes) { Race::Build(scenes, course); });
    application.Scenes().Load(0);
    application.Loop().Run();
}

void RunWholeMatch(Engine::Application::Settings machine) {
    // Game sets up the application itself, which is why it is fetched through Current() below.
    Quen::Game game({.Machine = std::move(machine), .Lobby = {.Folder = "build/race"}});
    const Screen screen;
    game.Start();
    Engine::Application& application = Engine::Application::Current();
    const auto player = application.Scenes().Create("Player");
    // The match leads through several scenes, and its component has to outlive each change.
    player->KeepAcrossScenes();
    player->AddComponent<Race::WholeMatch>(game.Lobby());
    application.Loop().Run();
}

void Run(const std::string& map) {
    Engine::Application::Settings machine{
        .isDebugBuild = true,
        .persistentData = std::filesystem::absolute("build/race/phone"),
        .window = std::make_shared<Desktop::SystemWindow>(Desktop::SystemWindow::Settings{.title = "Race"}),
        .speakers = Desktop::Speakers::Find()};
    if (map.empty()) return RunWholeMatch(std::move(machine));
    RunOneCourse(std::move(machine), map);
}

}  // namespace

int main(int count, char** arguments) {
    const std::string map = count > 1 ? arguments[1] : "";
    // Anything that begins with a dash, such as "--help", prints the usage and counts as success.
    if (map.starts_with("-")) {
        std::cout << Usage;
        return 0;
    }
    // Errors from setting up or running end here, as one line on the error stream and exit code 1.
    try {
        Run(map);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "race: " << error.what() << "\n";
        return 1;
    }
}
