#include <algorithm>
#include <array>
#include <benchmark/benchmark.h>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <functional>
#include <map>
#include <memory>
#include <sstream>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

#include "app/core/UITag.h"
#include "app/headless/MatchClient.h"
#include "app/ui/UIManager.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/Application.h"
#include "platform/engine/FreeMemory.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"
#include "simulation/model/frame/Frame.h"

// How long a player waits, and how much memory the game takes: until the login, in the lobby, in a race,
// after several, and for its windows. Limits stand in parentheses. On a busy machine, the processor time
// tells more. The window is on a virtual display.

namespace Quen {
namespace {

using Clock = std::chrono::steady_clock;
using Figures = std::map<std::string, double>;

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

double SecondsOf(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// Processor time of all threads.
double CpuSeconds() {
    return SecondsOf(CLOCK_PROCESS_CPUTIME_ID);
}

// The memory of a process, with its share of what several processes have.
double Megabytes(const std::string& process = "self") {
    std::ifstream file("/proc/" + process + "/smaps_rollup");
    for (std::string word; file >> word;)
        if (word == "Pss:") {
            double kilobytes = 0;
            file >> kilobytes;
            return kilobytes / 1024;
        }
    return 0;
}

void UseVirtualDisplay() {
    static const bool isThere = [] {
        std::FILE* const server = popen(
            "exec setpriv --pdeathsig KILL Xvfb -displayfd 1 -noreset -nolisten tcp -screen 0 1280x720x24 "
            "2>/dev/null",
            "r");
        int number = -1;
        if (!server || std::fscanf(server, "%d", &number) != 1) return false;
        setenv("DISPLAY", (":" + std::to_string(number)).c_str(), 1);
        unsetenv("WAYLAND_DISPLAY");
        return true;
    }();
    if (!isThere) throw std::runtime_error("The virtual display does not start");
}

// Runs `find` in a process of its own, so that no figure contains what another one left in memory.
void Measure(benchmark::State& state, const std::function<Figures()>& find) {
    UseVirtualDisplay();
    for (auto _ : state) {
        std::array<int, 2> ends{};
        if (pipe(ends.data()) != 0) return state.SkipWithError("There is no pipe");
        const pid_t child = fork();
        if (child == 0) {
            std::ostringstream lines;
            for (const auto& [name, figure] : find()) lines << name << '\t' << figure << '\n';
            const bool isWritten = write(ends[1], lines.str().data(), lines.str().size()) > 0;
            // Ends without tidying up, since threads still work.
            _exit(isWritten ? 0 : 1);
        }
        close(ends[1]);
        std::string text;
        for (std::array<char, 4096> part; const auto count = read(ends[0], part.data(), part.size());)
            text.append(part.data(), static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
        close(ends[0]);
        waitpid(child, nullptr, 0);
        std::istringstream lines(text);
        for (std::string name; std::getline(lines, name, '\t');) {
            double figure = 0;
            lines >> figure >> std::ws;
            if (name == "seconds")
                state.SetIterationTime(figure);
            else
                state.counters[name] = figure;
        }
        if (text.empty()) state.SkipWithError("It has failed");
    }
}

// A machine with a window, as the game has it.
Engine::Application::Settings MachineWithWindow() {
    return {
        .persistentData = std::filesystem::absolute("build/lobby/bench/phone"),
        .window = std::make_shared<Desktop::SystemWindow>(Desktop::SystemWindow::Settings{.title = "Bench"}),
        .log = [](auto&&...) {}};
}

// What the application shows in its window.
class Screen {
public:
    // Runs a frame that is as long as the last one took, always at the lowest quality.
    template <class Step>
    void Frame(const Step& step) {
        Engine::Application::Current().Quality() = Engine::Quality::Of(0);
        const Clock::time_point now = Clock::now();
        step(now - std::exchange(last_, now));
    }

private:
    const Render::Painter painter_{OpenGl::MakeDevice()};
    Clock::time_point last_ = Clock::now();
};

void OpensEmptyWindow(benchmark::State& state) {
    Measure(state, [] {
        const Clock::time_point start = Clock::now();
        const double cpu = CpuSeconds();
        Engine::Application application(MachineWithWindow());
        Screen screen;
        screen.Frame([&](auto time) { application.Loop().Step(time); });
        return Figures{{"seconds", SecondsSince(start)}, {"CPU s", CpuSeconds() - cpu}, {"MB", Megabytes()}};
    });
}
BENCHMARK(OpensEmptyWindow)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// Runs ./play until its log tells of the login, with a home folder of its own. Returns nothing when the
// program ended before.
Figures StartGame() {
    const std::filesystem::path home = std::filesystem::absolute("build/lobby/bench/home");
    const std::filesystem::path log = home / "party/log.txt";
    std::filesystem::remove(log);
    const Clock::time_point start = Clock::now();
    const pid_t game = fork();
    if (game == 0) {
        const int nowhere = open("/dev/null", O_RDWR);
        for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
        setenv("XDG_DATA_HOME", home.c_str(), 1);
        execl("build/release/play", "play", nullptr);
        _exit(127);
    }
    const auto hasLogin = [&] {
        std::ostringstream text;
        text << std::ifstream(log).rdbuf();
        return text.str().find("Show Login") != std::string::npos;
    };
    bool isThere = false;
    while (!isThere && waitpid(game, nullptr, WNOHANG) == 0) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        isThere = hasLogin();
    }
    if (!isThere) return {};
    const double seconds = SecondsSince(start);
    clockid_t clock{};
    clock_getcpuclockid(game, &clock);
    const double cpu = SecondsOf(clock);
    std::this_thread::sleep_for(std::chrono::seconds(2));
    const double memory = Megabytes(std::to_string(game));
    kill(game, SIGTERM);
    waitpid(game, nullptr, 0);
    return {{"seconds", seconds}, {"CPU s", cpu}, {"MB (200)", memory}};
}

void OpensLogin(benchmark::State& state) {
    UseVirtualDisplay();
    // The first start may have something to download.
    if (StartGame().empty()) return state.SkipWithError("build/release/play is not built, or runs already");
    for (auto _ : state) {
        Figures figures = StartGame();
        state.SetIterationTime(figures["seconds"]);
        for (const char* const name : {"CPU s", "MB (200)"}) state.counters[name] = figures[name];
    }
}
BENCHMARK(OpensLogin)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

// A client that plays an evening by itself.
class Evening {
public:
    explicit Evening(int battleSpeed = 1)
        : game_({.Machine = MachineWithWindow(),
                 .Lobby = {.Folder = "build/lobby/bench", .KeepsPlayers = false, .BattleSpeed = battleSpeed},
                 .Language = "en"}) {
        game_.Lobby().GiveRole("ann");
        // With the frame that finds the login, the client logs in.
        while (!UIManager::Instance().GetUI(UITag::Login)) Frame();
        while (!client_.IsAtHome()) Frame();
    }

    void Frame() {
        screen_.Frame([&](auto time) { client_.Step(time); });
    }
    // Runs frames for so long, and returns their number.
    int Frames(double seconds) {
        int count = 0;
        for (const Clock::time_point start = Clock::now(); SecondsSince(start) < seconds; ++count) Frame();
        return count;
    }
    void BeginMatch() {
        client_.LookForMatch();
        while (!client_.VerifiedFrame() ||
               client_.VerifiedFrame()->Global().State != Simulation::EGameplayState::InProgress)
            Frame();
    }
    void EndMatch() {
        while (!client_.IsOver()) Frame();
        UIManager::Instance().CloseAll(true);
    }
    int Runners() const {
        int count = 0;
        for ([[maybe_unused]] const auto role : client_.VerifiedFrame()->Walk<Simulation::Role>()) ++count;
        return count;
    }

private:
    Game game_;
    Screen screen_;
    MatchClient client_{game_, "ann"};
};

void PlaysAnEvening(benchmark::State& state) {
    Measure(state, [] {
        Figures figures;
        const Clock::time_point start = Clock::now();
        Evening& evening = *new Evening();
        figures["seconds"] = SecondsSince(start);
        evening.Frames(12);
        figures["MB in the lobby (230)"] = Megabytes();
        evening.BeginMatch();
        figures["runners"] = evening.Runners();
        const double cpu = CpuSeconds(), main = SecondsOf(CLOCK_THREAD_CPUTIME_ID);
        const int frames = evening.Frames(12);
        const double share = 1000.0 / frames;
        figures["CPU ms a frame (80)"] = (CpuSeconds() - cpu) * share;
        figures["in the main thread"] = (SecondsOf(CLOCK_THREAD_CPUTIME_ID) - main) * share;
        figures["MB in a race (330)"] = Megabytes();
        return figures;
    });
}
BENCHMARK(PlaysAnEvening)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

void PlaysFiveMatches(benchmark::State& state) {
    Measure(state, [] {
        Figures figures;
        Evening& evening = *new Evening(4);
        for (int match = 1; match <= 5; ++match) {
            evening.BeginMatch();
            evening.EndMatch();
            evening.Frames(12);
            figures["MB after " + std::to_string(match)] = Megabytes();
        }
        figures["MB more than after 1 (10)"] = figures["MB after 5"] - figures["MB after 1"];
        return figures;
    });
}
BENCHMARK(PlaysFiveMatches)->Iterations(1)->Unit(benchmark::kSecond);

// The longest frame of a window counts the work of the main thread alone, with what it takes in other frames
// of the lobby. Whatever all windows share is there after the first round.
void OpensWindows(benchmark::State& state) {
    Measure(state, [] {
        Figures figures;
        Evening& evening = *new Evening();
        evening.Frames(3);
        UIManager& manager = UIManager::Instance();
        const auto longest = [&](int frames, const std::function<void()>& before) {
            double longest = 0;
            for (int i = 0; i < frames; ++i) {
                const double start = SecondsOf(CLOCK_THREAD_CPUTIME_ID);
                if (i == 0) before();
                evening.Frame();
                longest = std::max(longest, SecondsOf(CLOCK_THREAD_CPUTIME_ID) - start);
            }
            return longest * 1000;
        };
        figures["ms of other frames"] = longest(30, [] {});
        const auto openEach = [&] {
            std::map<double, std::string> times;
            for (const UIBaseInfo& info : UIDefine::Map()) {
                if (info.Type.empty() || info.Tag == UITag::HUD || info.Tag == UITag::Login) continue;
                times[longest(10, [&] { manager.Open(info); })] = info.TagName;
                manager.CloseAll(true);
                manager.UnCacheUI(info.Tag, true);
            }
            // The pictures of closed windows stay on the device for a while.
            evening.Frames(12);
            Engine::ReturnFreeMemory();
            return *times.rbegin();
        };
        openEach();
        const double memory = Megabytes();
        const auto [time, name] = openEach();
        figures["MB that windows leave (0)"] = Megabytes() - memory;
        figures["ms of " + name + " (8)"] = time;
        return figures;
    });
}
BENCHMARK(OpensWindows)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
}  // namespace Quen
