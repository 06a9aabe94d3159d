#include <iostream>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Help.h"
#include "framework/engine/canvas/EngineCanvas.h"
#include "framework/engine/canvas/FileNode.h"
#include "framework/engine/canvas/FontPlatform.h"
#include "framework/engine/driver/EngineDriver.h"
#include "framework/gui/scenegraph/DisplayRoot.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"

namespace {

using namespace Varnis;

constexpr std::string_view Usage =
    R"(canvas FILE...    shows screens (.gui.xml, .gui.bin), cell projects (.xml, .bin) and letters (.xml). The build
                  makes some in build/art/res/canvas.

The right button moves the view and the wheel zooms. The left one selects, with Ctrl several, and drags. Links answer.
)";

// The font in the folder of the build, which all kinds of builds share.
std::shared_ptr<Fonts::Font> LoadFont(Engine::Application& application) {
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    const std::filesystem::path build = program.parent_path().parent_path().parent_path().parent_path();
    const std::vector<std::uint8_t> bytes = IO::ReadAllBytes(build / "art/res/font/game.ab");
    const auto bundle = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    return bundle->Find<Engine::FontAsset>("game")->Font;
}

int Run(std::span<char* const> files) {
    const auto window = std::make_shared<Desktop::SystemWindow>(
        Desktop::SystemWindow::Settings{.title = "Canvas", .size = {1600, 900}});
    Engine::Application application({.window = window});
    const Render::Painter painter(OpenGl::MakeDevice());
    application.Scenes().Create("camera")->AddComponent<Engine::Camera>()->IsMain = true;
    Engine3D::Impl::EngineDriver::SetDirver(MakeRef<Engine3D::Canvas::FontPlatform>(LoadFont(application)));
    Engine3D::Impl::EngineDriver::EngineInstance();

    Engine3D::Canvas::EngineCanvas canvas(application);
    GUI::SceneGraph::DisplayRoot root(canvas);
    for (const char* const file : files) root.AddChild(Engine3D::Canvas::ShowFile(file));
    application.Loop().Run();
    return application.ExitCode();
}

}  // namespace

int main(int count, char** arguments) {
    if (Varnis::ShowsHelp(count, arguments, Usage)) return 0;
    if (count < 2 || arguments[1][0] == '-') {
        std::cerr << Usage;
        return 2;
    }
    Exception::SetStackDepth(0);
    try {
        return Run(std::span(arguments + 1, static_cast<std::size_t>(count) - 1));
    } catch (const std::exception& error) {
        std::cerr << "canvas: " << error.what() << '\n';
        return 1;
    }
}
