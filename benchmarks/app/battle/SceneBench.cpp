#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>

#include "benchmarks/app/battle/CallRecorder.h"
#include "benchmarks/app/battle/Fairground.h"
#include "benchmarks/framework/geometry/AllocationCount.h"
#include "platform/graphics/CountingDevice.h"
#include "platform/opengl/Offscreen.h"
#include "platform/opengl/OpenGlDevice.h"
#include "simulation/headless/BotRound.h"

namespace Fight {
namespace {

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
    device->Take();
    // Whoever comes or goes, as the balls of a cannon, may take memory.
    const auto& shown = fairground.show.Application().Scenes().FindComponents<Engine::Renderer>();
    std::int64_t allocations = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.Prepare();
        const std::size_t things = shown.size();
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
BENCHMARK(FrameOfAScene)->Unit(benchmark::kMicrosecond)->Iterations(600);

// As many matrices as the bones of those figures have.
void BoneMatrices(benchmark::State& state) {
    Fairground fairground(std::make_shared<Graphics::CountingDevice>());
    fairground.Play(1);
    std::vector<Engine::Matrix> places, bindPoses;
    for (const Engine::Component* const component :
         fairground.show.Application().Scenes().FindComponents<Engine::FigureRenderer>()) {
        const auto& renderer = static_cast<const Engine::FigureRenderer&>(*component);
        for (std::size_t i = 0; i < renderer.Bones.size(); ++i) {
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
        device->Note([&] { fairground.show.Frame(0); });
        device->Wait();
        start = Seconds(CLOCK_MONOTONIC);
        device->DrawNoted();
        device->Wait();
        plain += Seconds(CLOCK_MONOTONIC) - start;
        state.ResumeTiming();
    }
    state.counters["% of the plain loop"] = 100 * plain / whole;
}
BENCHMARK(PictureOfAScene)->DenseRange(0, 3, 3)->Unit(benchmark::kMillisecond)->Iterations(20)->UseRealTime();

// A race of 16 as `play` shows it, with all that belongs to it. On a busy machine, the time of the processors
// tells more than that of the clock.
void RaceInSoftware(benchmark::State& state) {
    const OpenGl::Offscreen context;
    const auto device = std::make_shared<CallRecorder>(OpenGl::MakeDevice());
    Show show(device, static_cast<int>(state.range(0)));
    Simulation::BotRound round(BattleRuns::Instance().Assets(), Simulation::Courses[0], 16);
    show.BeginRace("MillRace", round.Game());
    const auto frame = [&] {
        round.Tick();
        show.Follow(round.Frame());
        show.Frame(0);
        device->Wait();
    };
    while (round.Frame().Global().State != Simulation::EGameplayState::InProgress) frame();
    const double all = Seconds(CLOCK_PROCESS_CPUTIME_ID), own = Seconds(CLOCK_THREAD_CPUTIME_ID);
    for (auto _ : state) frame();
    const auto perFrame = [&](double seconds) {
        return benchmark::Counter(1000 * seconds, benchmark::Counter::kAvgIterations);
    };
    state.counters["ms of all threads"] = perFrame(Seconds(CLOCK_PROCESS_CPUTIME_ID) - all);
    state.counters["ms of the main thread"] = perFrame(Seconds(CLOCK_THREAD_CPUTIME_ID) - own);
    state.counters["frames a second"] =
        benchmark::Counter(static_cast<double>(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(RaceInSoftware)->DenseRange(0, 1)->Unit(benchmark::kMillisecond)->Iterations(60)->UseRealTime();

}  // namespace
}  // namespace Fight
