#include <exception>
#include <filesystem>
#include <iostream>
#include <string>
#include <vector>

#include "app/core/SceneComponents.h"
#include "framework/core/util/Help.h"
#include "framework/engine/EngineKinds.h"
#include "framework/engine/tools/ConsoleLogOutput.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "tools/viewer/BundleList.h"

namespace {

using namespace Varnis;
using Code::System::AB::ABSystem;
using Code::System::AB::ABSystemImpl;

constexpr std::string_view Usage =
    R"(viewer                     shows what one clicks in the list of all bundles
viewer BUNDLE [OBJECT]     begins with an object of that bundle: viewer scene/meadow Carousel

The mouse turns the object and the wheel brings it nearer. Five quick clicks open the log.
)";

// The folder of the build, which all kinds of builds share.
std::filesystem::path ArtFolder() {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    return program.parent_path().parent_path().parent_path().parent_path() / "art";
}

int Run(const std::vector<std::string>& arguments) {
    const auto window = std::make_shared<Desktop::SystemWindow>(
        Desktop::SystemWindow::Settings{.title = "Objects", .size = {1600, 900}});
    Engine::Application application({.isDebugBuild = true, .window = window});
    const Render::Painter painter(OpenGl::MakeDevice());
    application.Quality() = Engine::Quality::For(Engine::Machine::Describe());
    application.Surroundings().HasFog = false;
    application.Scenes().Kinds().Add(Engine3D::FrameworkComponents());
    application.Scenes().Kinds().Add(Quen::CoreComponents());

    ABSystemImpl::RootPath = ArtFolder().string();
    ABSystemImpl::Inst().SetManifestBundleName("/res/windows", "AssetBundleManifest");
    if (const auto font = ABSystem::GetAsset<Engine::FontAsset>("/res/font/game.ab", "game"))
        application.DebugGui().SetFont(font->Asset());

    const auto camera = application.Scenes().Create("camera");
    camera->AddComponent<Engine::Camera>()->IsMain = true;
    camera->AddComponent<Engine3D::ObjectViewer>();
    const auto list = camera->AddComponent<BundleList>(ArtFolder() / "res");
    camera->AddComponent<Engine3D::ConsoleLogOutput>();
    if (!arguments.empty()) list->Show(arguments[0], arguments.size() > 1 ? arguments[1] : "");
    application.Loop().Run();
    return application.ExitCode();
}

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    if (count > 3 || (count > 1 && arguments[1][0] == '-')) {
        std::cerr << Usage;
        return 2;
    }
    try {
        return Run({arguments + 1, arguments + count});
    } catch (const std::exception& error) {
        std::cerr << "viewer: " << error.what() << '\n';
        return 1;
    }
}
