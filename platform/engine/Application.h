#pragma once

#include <filesystem>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/IWebClient.h"
#include "platform/engine/JavaSide.h"
#include "platform/engine/Log.h"
#include "platform/engine/Preferences.h"
#include "platform/engine/Secrets.h"
#include "platform/engine/Singletons.h"
#include "platform/engine/assets/BuiltInAssets.h"
#include "platform/engine/bundles/Bundles.h"
#include "platform/engine/debug/DebugGui.h"
#include "platform/engine/input/Input.h"
#include "platform/engine/scene/Scenes.h"
#include "platform/engine/sound/Sounds.h"
#include "platform/engine/view/IPainter.h"
#include "platform/engine/view/Quality.h"
#include "platform/engine/view/Surroundings.h"
#include "platform/window/IWindow.h"

namespace Engine {

enum class Platform { WindowsEditor, WindowsPlayer, MacPlayer, WebPlayer, IPhone, Android };

// The running game: its frames, its scenes, and the machine as the game sees it. There is one at a time, made
// and destroyed on the main thread outside of frames. Main thread only, except where a part says otherwise.
class Application {
public:
    struct Settings {
        // The platform that the game takes this machine for. On Android, packaged data can be read by web
        // request only.
        Engine::Platform platform = Engine::Platform::WindowsPlayer;
        bool isDebugBuild = false;

        std::filesystem::path data;
        std::filesystem::path packagedData;
        // Empty: preferences are lost when the application ends.
        std::filesystem::path persistentData;
        // The folder for the key that encrypts the secrets in persistentData; it has to be another one.
        // Empty: secrets are lost when the application ends.
        std::filesystem::path keys;

        FrameLoop::Settings frames = {};
        // Null without a display: the game gets a Window::ScriptedWindow.
        std::shared_ptr<::Window::IWindow> window = nullptr;
        // Null without a connection to the web: all requests to it fail.
        std::shared_ptr<IWebClient> webClient = nullptr;
        // Null plays nothing; sounds still take their time.
        std::shared_ptr<Sound::ISpeakers> speakers = nullptr;
        // Null on a machine without a Java side.
        std::shared_ptr<IJavaSide> java = nullptr;
        // Receives a line for each thing that the system would show to the player, such as a page in the
        // browser. Null prints the lines.
        std::function<void(const std::string& line)> show = nullptr;
        // Receives the log, on the thread that writes it. Null prints the log.
        Engine::Log::Listener log = nullptr;
        // The arguments of the command line, without the name of the program.
        std::vector<std::string> arguments = {};
    };

    Application() : Application(Settings()) {}
    explicit Application(Settings settings);
    ~Application();
    Application(const Application&) = delete;
    Application& operator=(const Application&) = delete;

    // Throws std::logic_error when there is no application.
    static Application& Current();
    static bool Exists() noexcept;
    // The log of the current application, null when there is none. From any thread. The log can still be
    // written to when the application has ended.
    static std::shared_ptr<Engine::Log> CurrentLog();

    FrameLoop& Loop() noexcept { return loop_; }
    const FrameLoop& Loop() const noexcept { return loop_; }
    Engine::Scenes& Scenes() noexcept { return scenes_; }
    Engine::Bundles& Bundles() noexcept { return bundles_; }
    BuiltInAssets& BuiltIn() noexcept { return builtIn_; }
    // Keys, fingers and axes. Changes at the beginning of a frame only.
    const Engine::Input& Input() const noexcept { return input_; }
    ::Window::IWindow& Window() const noexcept { return *settings_.window; }
    Engine::Sounds& Sounds() noexcept { return sounds_; }
    Engine::Log& Log() noexcept { return *log_; }
    Engine::Preferences& Preferences() noexcept { return preferences_; }
    Engine::Secrets& Secrets() noexcept { return secrets_; }
    Engine::Singletons& Singletons() noexcept { return singletons_; }
    const std::shared_ptr<IWebClient>& WebClient() const noexcept { return settings_.webClient; }
    const std::shared_ptr<IJavaSide>& Java() const noexcept { return settings_.java; }

    Engine::Platform Platform() const noexcept { return settings_.platform; }
    bool IsDebugBuild() const noexcept { return settings_.isDebugBuild; }
    const std::vector<std::string>& Arguments() const noexcept { return settings_.arguments; }

    // DataPath, PackagedDataPath and PersistentDataPath are absolute, without a separator at the end, and
    // empty when they were not given.
    const std::string& DataPath() const noexcept { return dataPath_; }
    // Read-only.
    const std::string& PackagedDataPath() const noexcept { return packagedDataPath_; }
    // Writable. Its files are kept between runs.
    const std::string& PersistentDataPath() const noexcept { return persistentDataPath_; }

    // The file on this machine for a path in a web request. Differs from `path` for packaged data on Android.
    std::string FileOf(const std::string& path) const;

    // In pixels.
    Vector2 ScreenSize() const {
        const auto size = settings_.window->Size();
        return {static_cast<float>(size.X), static_cast<float>(size.Y)};
    }
    // False in most frames of a minimised window, which shows only a few pictures a second.
    bool DrawsNow() const noexcept { return drawsNow_; }
    // Draws what cameras see. Null when nothing is drawn.
    IPainter* Painter() const noexcept { return painter_; }
    void SetPainter(IPainter* painter) noexcept { painter_ = painter; }
    // Windows for developers, drawn over everything else.
    Engine::DebugGui& DebugGui() noexcept { return debugGui_; }
    Engine::Surroundings& Surroundings() noexcept { return surroundings_; }
    Engine::Quality& Quality() noexcept { return quality_; }

    // Raised at the beginning of a frame when the machine runs out of memory. Listeners free what can be
    // loaded or computed again. The event belongs to the process, so listeners may outlive an application.
    static Varnis::Event<>& LowMemory();
    // Raised once before the application is destroyed, while its scenes still exist. Singletons that hold
    // objects of the scenes release them.
    Varnis::Event<>& Ending() noexcept { return ending_; }

    void Show(const std::string& line) const;
    // Opens a page in the browser. Addresses that do not begin with http:// or https:// are an error in the
    // log.
    void OpenAddress(const std::string& address);
    // Ends the application after the current frame.
    void Quit() noexcept { loop_.Stop(); }
    // Ends the application with an exit code for the system. The first code that is not 0 counts.
    void Quit(int exitCode) noexcept;
    int ExitCode() const noexcept { return exitCode_; }

private:
    void ReadInput();
    void ChoosePace();

    const Settings settings_;
    const std::string dataPath_;
    const std::string packagedDataPath_;
    const std::string persistentDataPath_;
    FrameLoop loop_;
    const std::shared_ptr<Engine::Log> log_;
    Engine::Preferences preferences_;
    Engine::Secrets secrets_;
    Engine::Input input_;
    int pacedFrameRate_ = 0;
    bool displayKeepsPace_ = false;
    bool drawsNow_ = true;
    double lastDrawn_ = 0;  // in real seconds
    int exitCode_ = 0;
    Varnis::Event<> ending_;
    Engine::DebugGui debugGui_;
    const Varnis::Subscription readInput_;
    const Varnis::Subscription drawGui_;
    const Varnis::Subscription present_;
    Engine::Scenes scenes_;
    Engine::Bundles bundles_;
    BuiltInAssets builtIn_;
    Engine::Sounds sounds_;
    IPainter* painter_ = nullptr;
    Engine::Surroundings surroundings_;
    Engine::Quality quality_;
    Engine::Singletons singletons_;
};

}  // namespace Engine
