#include <benchmark/benchmark.h>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>
#include <string>
#include <sys/resource.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>

#include "app/game/HomeServer.h"
#include "app/headless/MatchClient.h"
#include "app/ui/UIManager.h"
#include "framework/net/http/EngineWebClient.h"
#include "platform/desktop/window/SystemWindow.h"
#include "platform/engine/Application.h"
#include "platform/opengl/OpenGlDevice.h"
#include "platform/render/Painter.h"

// How long a player waits: from the start of the program to the login, and from there to the lobby. The CPU
// time beside it tells more on a busy machine. All of it on a display that nobody sees.

namespace Quen {
namespace {

using Clock = std::chrono::steady_clock;

double SecondsSince(Clock::time_point start) {
    return std::chrono::duration<double>(Clock::now() - start).count();
}

// Of all threads.
double CpuSeconds() {
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

double Megabytes() {
    std::ifstream file("/proc/self/statm");
    double all = 0, resident = 0;
    file >> all >> resident;
    return resident * static_cast<double>(sysconf(_SC_PAGESIZE)) / (1 << 20);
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

// A window as the game has it, with everything that it is linked with.
class Screen {
public:
    // Frames as long as they take.
    template <class Step>
    void Frame(const Step& step) {
        const Clock::time_point now = Clock::now();
        step(now - std::exchange(last_, now));
    }

    Engine::Application application{
        {.data = std::filesystem::absolute("build"),
         .persistentData = std::filesystem::absolute("build/lobby/bench/phone"),
         .window = std::make_shared<Desktop::SystemWindow>(Desktop::SystemWindow::Settings{.title = "Bench"}),
         .webClient = std::make_shared<Varnis::Http::EngineWebClient>(),
         .log = [](auto&&...) {}}};

private:
    const Render::Painter painter_{OpenGl::MakeDevice()};
    Clock::time_point last_ = Clock::now();
};

// First, while nothing else is in memory.
void OpensEmptyWindow(benchmark::State& state) {
    UseVirtualDisplay();
    for (auto _ : state) {
        const Clock::time_point start = Clock::now();
        const double cpu = CpuSeconds();
        Screen screen;
        screen.Frame([&](auto time) { screen.application.Loop().Step(time); });
        state.SetIterationTime(SecondsSince(start));
        state.counters["CPU s"] = CpuSeconds() - cpu;
        state.counters["MB"] = Megabytes();
    }
}
BENCHMARK(OpensEmptyWindow)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// ./play itself, until its log tells of the login. Gives the seconds and those of the CPU; none when it
// ended.
std::pair<double, double> StartGame() {
    const std::string log = "build/play/log.txt";
    std::filesystem::remove(log);
    const Clock::time_point start = Clock::now();
    const pid_t game = fork();
    if (game == 0) {
        const int nowhere = open("/dev/null", O_RDWR);
        for (const int stream : {0, 1, 2}) dup2(nowhere, stream);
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
    const double seconds = SecondsSince(start);
    if (!isThere) return {};
    kill(game, SIGTERM);
    rusage used{};
    wait4(game, nullptr, 0, &used);
    const auto secondsOf = [](const timeval& time) {
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_usec) / 1e6;
    };
    return {seconds, secondsOf(used.ru_utime) + secondsOf(used.ru_stime)};
}

void OpensLogin(benchmark::State& state) {
    UseVirtualDisplay();
    // The first time, it may have something to download.
    if (StartGame().first == 0)
        return state.SkipWithError("build/release/play is not built, or runs already");
    double cpu = 0;
    for (auto _ : state) {
        const auto [seconds, used] = StartGame();
        state.SetIterationTime(seconds);
        cpu += used;
    }
    state.counters["CPU s"] = cpu / static_cast<double>(state.iterations());
}
BENCHMARK(OpensLogin)->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);

void OpensLobby(benchmark::State& state) {
    UseVirtualDisplay();
    for (auto _ : state) {
        // Stays to the end of the program, as the game does.
        Screen& screen = *new Screen();
        screen.application.Preferences().SetText("lang", "en");
        HomeServer& home = *new HomeServer({.Folder = "build/lobby/bench", .KeepsPlayers = false});
        home.GiveRole("ann");
        MatchClient& client = *new MatchClient("ann");
        Clock::time_point start;
        double cpu = 0;
        const auto step = [&] { screen.Frame([&](auto time) { client.Step(time); }); };
        // With the frame that finds the login, the client logs in.
        do {
            start = Clock::now();
            cpu = CpuSeconds();
            step();
        } while (!UIManager::Instance().GetUI(UITag::Login));
        while (!client.IsAtHome()) step();
        state.SetIterationTime(SecondsSince(start));
        state.counters["CPU s"] = CpuSeconds() - cpu;
        state.counters["MB in the lobby"] = Megabytes();
        client.LookForMatch();
        while (!client.VerifiedFrame()) step();
        for (const Clock::time_point race = Clock::now(); SecondsSince(race) < 5;) step();
        state.counters["MB in a race"] = Megabytes();
    }
}
BENCHMARK(OpensLobby)->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Quen
