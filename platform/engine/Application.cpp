/*
 * Puts the parts of the engine together and lets the frame loop drive them. The constructor hooks
 * input, the debug GUI and presenting into phases of the loop and makes this the one current
 * application; the destructor takes that back. ReadInput sets the pace, polls the window, lets the
 * debug GUI hear the events and then hands them to the input. ChoosePace also decides whether the
 * frame is presented, so it has to run before that phase.
 */
#include "platform/engine/Application.h"

#include <iostream>
#include <mutex>
#include <stdexcept>
#include <utility>

#include "platform/engine/FreeMemory.h"
#include "platform/engine/Leaving.h"
#include "platform/window/ScriptedWindow.h"

namespace Engine {

namespace {

Application* current = nullptr;

// Kept apart from `current` and behind a lock: CurrentLog copies the pointer, and that copy keeps
// the log alive even when the application ends meanwhile.
struct SharedLog {
    std::mutex lock;
    std::shared_ptr<Log> log;
};

SharedLog& LogOfCurrent() {
    // Never deleted, so that the destructors of static objects can still ask for the log.
    static auto& shared = *new SharedLog();
    return shared;
}

void ShareLog(std::shared_ptr<Log> log) {
    SharedLog& shared = LogOfCurrent();
    // The parameter outlives the lock, so that the previous log is destroyed after it.
    const std::lock_guard guard(shared.lock);
    shared.log.swap(log);
}

// Where Android keeps packaged data: inside the file of the app.
constexpr std::string_view kAndroidPackage = "/data/app/game/base.apk!/assets";

std::string FolderPath(const std::filesystem::path& folder) {
    if (folder.empty()) return "";
    // Without a slash at the end, names can be added as "/name": "/game/data/../saves/" becomes
    // "/game/saves". A lone "/" stays.
    std::string path = std::filesystem::absolute(folder).lexically_normal().string();
    while (path.size() > 1 && path.back() == '/') path.pop_back();
    return path;
}

std::string TextOf(const std::exception_ptr& error) {
    // Throwing it again is the way to look into an exception_ptr. It must not be null.
    try {
        std::rethrow_exception(error);
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "unknown error";
    }
}

Application::Settings Completed(Application::Settings settings) {
    // The rest of the class uses the window without testing for null.
    if (settings.window == nullptr) settings.window = std::make_shared<Window::ScriptedWindow>();
    return settings;
}

}  // namespace

// Members are initialised in the order in which the class declares them, not in the order written
// here. Later ones use earlier ones: log_ needs loop_, and bundles_ needs scenes_ and log_. Keep
// that in mind when moving a field.
Application::Application(Settings settings)
    : settings_(Completed(std::move(settings))),
      dataPath_(FolderPath(settings_.data)),
      packagedDataPath_(settings_.platform == Platform::Android ? kAndroidPackage
                                                                : FolderPath(settings_.packagedData)),
      persistentDataPath_(FolderPath(settings_.persistentData)),
      loop_(settings_.frames),
      log_(std::make_shared<Engine::Log>(settings_.log, loop_.MainThread())),
      preferences_(settings_.persistentData.empty() ? std::filesystem::path()
                                                    : settings_.persistentData / "preferences.txt",
                   *log_),
      secrets_(settings_.persistentData.empty() || settings_.keys.empty()
                   ? Secrets::Files()
                   : Secrets::Files{settings_.persistentData / "secrets", settings_.keys / "secrets.key"},
               *log_),
      readInput_(loop_.On(Phase::Input, [this] { ReadInput(); })),
      drawGui_(loop_.On(Phase::Draw, [this] { debugGui_.RunPass(*loop_.MainThread()); })),
      present_(loop_.On(Phase::Present,
                        [this] {
                            if (drawsNow_) settings_.window->Present();
                        })),
      scenes_(loop_, *log_),
      bundles_(scenes_, *log_),
      sounds_(loop_, settings_.speakers) {
    // When this throws, the destructor does not run, so the first application stays the current
    // one.
    if (current != nullptr) throw std::logic_error("There is an application already");
    current = this;
    ReturnLargeBlocks();
    ShareLog(log_);
    // The handler holds the log itself rather than `this`, so it does not depend on the
    // application being alive.
    loop_.MainThread()->SetErrorHandler(
        [log = log_](std::exception_ptr error) { log->Error(TextOf(error)); });
}

Application::~Application() {
    // Handlers of the ending still find scenes and singletons. The log and `current` go last, as
    // code that runs during the destruction may ask for them.
    loop_.MainThread()->Raise(ending_);
    scenes_.DestroyAll();
    singletons_.Clear();
    ShareLog(nullptr);
    current = nullptr;
}

Application& Application::Current() {
    if (current == nullptr) throw std::logic_error("There is no application");
    return *current;
}

bool Application::Exists() noexcept {
    return current != nullptr;
}

std::shared_ptr<Log> Application::CurrentLog() {
    SharedLog& shared = LogOfCurrent();
    const std::lock_guard guard(shared.lock);
    return shared.log;
}

void Application::Quit(int exitCode) noexcept {
    // The first code other than 0 wins: calls with 0, 3 and 5 leave 3.
    if (exitCode_ == 0) exitCode_ = exitCode;
    Quit();
}

void Application::ChoosePace() {
    constexpr double kSecondsWhileMinimised = 0.25;  // from one picture to the next
    // The display is asked again only when the wanted rate has changed.
    if (pacedFrameRate_ != loop_.FrameRate()) {
        pacedFrameRate_ = loop_.FrameRate();
        displayKeepsPace_ = settings_.window->PaceBy(pacedFrameRate_);
    }
    const bool isMinimised = settings_.window->IsMinimised();
    loop_.SetDrawingWaits(displayKeepsPace_ && !isMinimised);
    // While minimised, frames go on but few are presented: at 60 frames a second, about every
    // fifteenth.
    drawsNow_ = !isMinimised || loop_.RealSeconds() - lastDrawn_ >= kSecondsWhileMinimised;
    if (drawsNow_) lastDrawn_ = loop_.RealSeconds();
}

void Application::ReadInput() {
    ChoosePace();
    const bool isTyping = settings_.window->IsTyping();
    std::vector<::Window::Event> arrived = settings_.window->Poll();
    debugGui_.Hear(arrived, ScreenSize().Y, loop_.RealSeconds());
    input_.BeginFrame(std::move(arrived), isTyping, loop_.FrameSeconds());
    // `arrived` has been moved from, so the events are read back from input_.
    for (const ::Window::Event& event : input_.Arrived()) {
        if (std::holds_alternative<::Window::CloseWish>(event)) Leave();
        if (std::holds_alternative<::Window::MemoryShortage>(event)) loop_.MainThread()->Raise(LowMemory());
    }
}

Varnis::Event<>& Application::LowMemory() {
    // Belongs to the process, not to an application, so it can be subscribed to before there is
    // one.
    static auto& event = *new Varnis::Event<>();
    return event;
}

std::string Application::FileOf(const std::string& path) const {
    // The slash keeps a folder whose name merely starts the same, such as "/assets2", from
    // matching. The packaged folder itself, with nothing after it, is returned unchanged.
    const bool isPackaged = settings_.platform == Platform::Android && path.starts_with(packagedDataPath_) &&
                            path.substr(packagedDataPath_.size(), 1) == "/";
    return isPackaged ? FolderPath(settings_.packagedData) + path.substr(packagedDataPath_.size()) : path;
}

void Application::Show(const std::string& line) const {
    if (settings_.show != nullptr) {
        settings_.show(line);
    } else {
        // Flushed at once, so that the line is not lost in a buffer if the program ends abruptly.
        std::cout << line + "\n" << std::flush;
    }
}

void Application::OpenAddress(const std::string& address) {
    // A web address is only shown as a line that starts with "browser: "; anything else becomes an
    // error in the log.
    if (IsOfTheWeb(address)) {
        Show("browser: " + address);
    } else {
        log_->Error("This is no address of the web: " + address);
    }
}

}  // namespace Engine
