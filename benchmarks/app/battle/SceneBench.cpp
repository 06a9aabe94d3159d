/*
 * Measures what it costs to show a match: the work before drawing, the bone matrices alone, whole
 * pictures drawn in software, and a race at each quality. The first two use a device that only
 * counts calls. The others draw through OpenGL off screen and wait for the device before they read
 * a clock, since work handed over but not yet done would be missed otherwise. Replays through
 * CallRecorder give the cost of the bare triangles to compare with.
 */
#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>

#include "benchmarks/app/battle/CallRecorder.h"
#include "benchmarks/app/battle/Fairground.h"
#include "benchmarks/base/geometry/AllocationCount.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "simulation/headless/BotRound.h"

namespace Fight {
namespace {

// Only differences of two readings mean anything here. The callers pick the clock: elapsed time,
// processor time of all threads, or that of the calling thread.
double Seconds(clockid_t clock) {
    timespec time{};
    clock_gettime(clock, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// ---- 32 figures and all obstacles

// Update, animation, what can be seen, and the calls that would draw it.
void FrameOfAScene(benchmark::State& state) {
    const auto device = std::make_shared<Graphics::CountingDevice>();
    Fairground fairground(device);
    fairground.Play(60);
    // Throws away the counts of the first 60 frames, so the averages hold only measured ones.
    device->Take();
    // Objects that come or go, such as the balls of a cannon, may take memory.
    const auto& shown = fairground.show.Application().Scenes().FindComponents<Engine::Renderer>();
    std::int64_t allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.Prepare();
        // The list follows the scene, so another size after the frame shows that renderers came or
        // went. The allocations of such a frame are left out.
        const std::size_t things = shown.size();
        // Read after Prepare, whose own allocations are thereby left out.
        const std::int64_t before = AllocationCount();
        state.ResumeTiming();
        fairground.Frame();
        if (shown.size() == things) allocations += AllocationCount() - before;
    }
    const auto counts = device->Take();
    const auto perFrame = [&](auto count) {
        return benchmark::Counter(static_cast<double>(count), benchmark::Counter::kAvgIterations);
    };
    state.counters["calls"] = perFrame(counts.Calls);
    state.counters["triangles"] = perFrame(counts.Triangles);
    state.counters["allocations"] = perFrame(allocations);
}
// A fixed 600 frames are 300 ticks, so each run covers the same stretch of the race.
BENCHMARK(FrameOfAScene)->Unit(benchmark::kMicrosecond)->Iterations(600);

// The yardstick: as many matrices as these figures have bones.
void BoneMatrices(benchmark::State& state) {
    Fairground fairground(std::make_shared<Graphics::CountingDevice>());
    fairground.Play(1);
    std::vector<Engine::Matrix> places, bindPoses;
    for (const Engine::Component* const component :
         fairground.show.Application().Scenes().FindComponents<Engine::FigureRenderer>()) {
        const auto& renderer = static_cast<const Engine::FigureRenderer&>(*component);
        for (std::size_t i = 0; i < renderer.Bones.size(); ++i) {
            // Bone i belongs to bind pose i, and both lists grow together. Copied side by side,
            // they leave only the multiplications to the timed loop.
            places.push_back(renderer.Bones[i]->Transform().ToWorld());
            bindPoses.push_back(renderer.Mesh->BindPoses[i]);
        }
    }
    std::vector<Engine::Matrix> products(places.size());
    for (auto _ : state) {
        for (std::size_t i = 0; i < places.size(); ++i) products[i] = bindPoses[i] * places[i];
        benchmark::DoNotOptimize(products.data());
        benchmark::ClobberMemory();
    }
    state.counters["matrices"] = static_cast<double>(places.size());
}
BENCHMARK(BoneMatrices)->Unit(benchmark::kMicrosecond);

// ---- In software

// Beside each picture, the same triangles are drawn by a plain loop.
void PictureOfAScene(benchmark::State& state) {
    // Comes first, as the device needs a context, and goes last, after all that was created in it.
    const OpenGl::Offscreen context;
    const auto device = std::make_shared<CallRecorder>(OpenGl::MakeDevice());
    Fairground fairground(device, static_cast<int>(state.range(0)));
    fairground.Play(5);  // the driver makes its programs
    double plain = 0, whole = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.Prepare();
        state.ResumeTiming();
        double start = Seconds(CLOCK_MONOTONIC);
        fairground.Frame();
        device->Wait();
        whole += Seconds(CLOCK_MONOTONIC) - start;
        state.PauseTiming();
        // Draws one more frame to note its calls. The Wait after it keeps that work out of the
        // time of the replay.
        device->Note([&] { fairground.show.Frame(0); });
        device->Wait();
        start = Seconds(CLOCK_MONOTONIC);
        device->DrawNoted();
        device->Wait();
        plain += Seconds(CLOCK_MONOTONIC) - start;
        state.ResumeTiming();
    }
    // With 6 ms for the replay and 8 ms for the whole frame this gives 75; the rest went into
    // finding the calls.
    state.counters["% of the plain loop"] = 100 * plain / whole;
}
// The range from 0 to 3 in steps of 3 gives just the qualities 0 and 3. Real time also covers the
// time spent waiting for other threads.
BENCHMARK(PictureOfAScene)->DenseRange(0, 3, 3)->Unit(benchmark::kMillisecond)->Iterations(20)->UseRealTime();

// A race of 16 as a player sees it, at each quality, on a short course and on a long one, beside the
// triangles of its last frame without any paint. All times are processor time, which other programs disturb
// less.
void RaceInSoftware(benchmark::State& state) {
    const OpenGl::Offscreen context(OpenGl::Offscreen::Kind::Desktop, 1280, 720);
    const auto device = std::make_shared<CallRecorder>(OpenGl::MakeDevice());
    const Lockstep::AssetDatabase assets = Simulation::LoadBattleData("data/battle");
    const std::string name = state.range(1) == 0 ? "MillRace" : "WindmillLane",
                      map = "Map/" + name + "/" + name;
    // Declared before the show, which points to its game and so has to be destroyed first.
    Simulation::BotRound round(assets, {map, Simulation::LevelType::Speed, 180}, 16);
    Show show(device, static_cast<int>(state.range(0)), Render::Painter::Screen::Window);
    show.BeginRace(name, round.Game());
    // Each pass is one tick and one picture at share 0, so unlike in Fairground no frame lies
    // between two ticks.
    const auto pass = [&] {
        round.Tick();
        show.Follow(round.Frame());
        show.Frame(0);
    };
    // Nothing is painted until the race is in progress, which saves drawing frames that are not
    // measured.
    show.Painter().SetOn(false);
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) pass();
    show.Painter().SetOn(true);
    pass();  // the driver makes its programs
    device->Wait();
    const double own = Seconds(CLOCK_THREAD_CPUTIME_ID);
    for (auto _ : state) {
        // Counts all threads of the process, so work that the driver gives to its own threads is
        // included.
        const double start = Seconds(CLOCK_PROCESS_CPUTIME_ID);
        pass();
        device->Wait();
        state.SetIterationTime(Seconds(CLOCK_PROCESS_CPUTIME_ID) - start);
    }
    state.counters["ms of the main thread"] = benchmark::Counter(
        1000 * (Seconds(CLOCK_THREAD_CPUTIME_ID) - own), benchmark::Counter::kAvgIterations);

    device->Note([&] { show.Frame(0); });
    constexpr int times = 10;
    double white = 0;
    // The round with i = -1 is drawn but not counted, because the white shaders are used for the
    // first time there. Ten counted rounds follow.
    for (int i = -1; i < times; ++i) {
        const double start = Seconds(CLOCK_PROCESS_CPUTIME_ID);
        device->DrawNotedInWhite();
        device->Wait();
        if (i >= 0) white += Seconds(CLOCK_PROCESS_CPUTIME_ID) - start;
    }
    state.counters["ms without paint"] = 1000 * white / times;
}
// Four qualities on two courses make eight runs. Manual time makes the benchmark take the values
// given to SetIterationTime.
BENCHMARK(RaceInSoftware)
    ->ArgsProduct({{0, 1, 2, 3}, {0, 1}})
    ->Unit(benchmark::kMillisecond)
    ->Iterations(30)
    ->UseManualTime();

}  // namespace
}  // namespace Fight
