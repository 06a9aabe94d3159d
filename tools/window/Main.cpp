/*
 * Opens a window, real or pretending to be another screen, and runs a panel in it that shows what
 * arrives. The arguments become window settings, the window goes into the application, and the
 * loop then calls the panel once for updating and once for drawing. Errors end the program with
 * exit code 1.
 */
#include <filesystem>
#include <iostream>
#include <span>
#include <string>

#include "framework/core/base/Exceptions.h"
#include "framework/core/stream/FileStream.h"
#include "framework/core/util/Help.h"
#include "framework/core/util/NumberText.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/assets/FontAsset.h"
#include "tools/window/Panel.h"

namespace {

constexpr const char* Usage =
    R"(window                        opens a window of 1280 x 720
window WIDTH HEIGHT [LOST]    pretends to be a screen of so many pixels, with so many lost on the left and the right:
                              window 2400 1080 60
)";

Desktop::SystemWindow::Settings ReadSettings(std::span<char* const> arguments) {
    Desktop::SystemWindow::Settings settings = {.title = "What arrives in a window"};
    if (arguments.empty()) return settings;
    // Starts at zero, so LOST may be left out.
    int numbers[3] = {};
    if (arguments.size() == 1 || arguments.size() > std::size(numbers))
        throw Varnis::ArgumentException(Usage);
    for (std::size_t index = 0; index < arguments.size(); ++index) {
        if (!Varnis::TryParseNumber(arguments[index], numbers[index])) throw Varnis::ArgumentException(Usage);
    }
    const auto& [width, height, lost] = numbers;
    // At least one pixel must remain between the lost sides.
    if (width < 1 || height < 1 || lost < 0 || width <= 2 * lost) throw Varnis::ArgumentException(Usage);
    settings.pretended = {.size = {width, height}, .lostLeft = lost, .lostRight = lost};
    // Keeps the shape of the pretended screen at a width of 1280: 2400 x 1080 gives a height of
    // 1280 * 1080 / 2400 = 576. Very wide screens would round down to 0, hence the minimum of 1.
    settings.size = {1280, std::max(1280 * height / width, 1)};
    return settings;
}

// The font in the folder of the build, which all kinds of builds share.
Fonts::FontFile ReadLetters(Engine::Application& application) {
    // Linux links this path to the running program, so the font is found from any working folder.
    const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe");
    // The first step drops the file name, the others climb three folders: "/a/b/c/d/window" gives
    // "/a".
    const std::filesystem::path build = program.parent_path().parent_path().parent_path().parent_path();
    const std::vector<std::uint8_t> bytes = Varnis::IO::ReadAllBytes(build / "art/res/font/game.ab");
    const auto bundle = application.Bundles().Load(Engine::ByteSource(std::as_bytes(std::span(bytes))));
    return bundle->Find<Engine::FontAsset>("game")->Font->File();
}

}  // namespace

int main(int argc, char** argv) {
    if (Varnis::ShowsHelp(argc, argv, Usage)) return 0;
    Varnis::Exception::SetStackDepth(0);
    try {
        const std::span arguments(argv, static_cast<std::size_t>(argc));
        const auto window = std::make_shared<Desktop::SystemWindow>(ReadSettings(arguments.subspan(1)));
        Engine::Application application({.window = window});
        // Its constructor already calls OpenGL, so it comes after the window and the application.
        // Being declared later, it is also destroyed before them.
        Panel panel(application, ReadLetters(application));
        // Both callbacks refer to the panel, so the subscriptions are declared after it and go
        // first.
        const Varnis::Subscription update =
            application.Loop().On(Engine::Phase::Update, [&] { panel.Update(); });
        const Varnis::Subscription draw = application.Loop().On(Engine::Phase::Draw, [&] { panel.Draw(); });
        application.Loop().Run();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
