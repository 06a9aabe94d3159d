#include <benchmark/benchmark.h>

#include "app/battle/view/FightAudioCtrl.h"
#include "benchmarks/app/battle/Fairground.h"
#include "benchmarks/base/geometry/AllocationCount.h"
#include "platform/desktop/sound/SoundRecorder.h"
#include "platform/engine/sound/AudioListener.h"

namespace Fight {
namespace {

// All that shows a battle, apart from animators and drawing: places, motions, camera, effects, sounds,
// obstacles and input.
void ViewsOfABattle(benchmark::State& state) {
    Fairground fairground(nullptr);
    fairground.Play(300);
    for (Engine::Component* const animator :
         fairground.show.Application().Scenes().FindComponents<Engine::Animator>())
        animator->SetEnabled(false);
    // Objects that come or go, such as the balls of a cannon, may take memory.
    const auto& shown = fairground.show.Application().Scenes().FindComponents<Engine::Renderer>();
    std::int64_t allocations = 0, steady = 0;
    for (auto _ : state) {
        state.PauseTiming();
        fairground.PassTime();
        const std::size_t things = shown.size();
        const std::int64_t before = AllocationCount();
        state.ResumeTiming();
        fairground.Frame();
        if (shown.size() != things) continue;
        ++steady;
        allocations += AllocationCount() - before;
    }
    state.counters["allocations"] =
        static_cast<double>(allocations) / static_cast<double>(std::max<std::int64_t>(steady, 1));
}
BENCHMARK(ViewsOfABattle)->Unit(benchmark::kMicrosecond)->Iterations(600);

// A frame of 32 runners who jump on trampolines: what they sound like is chosen, placed and mixed.
void SoundsOfACrowd(benchmark::State& state) {
    using Kavra::Client::Engine::PathIndexer;
    PathIndexer::DataRootDir = "data";
    PathIndexer::Res = "build/art/res/";
    Engine::Application application{{.speakers = std::make_shared<Desktop::SoundRecorder>("/dev/null")}};
    FightBase::Creat<FightBaseDebug>();
    const auto course = application.Scenes().Create("course");
    course->AddComponent<Engine::AudioListener>();
    const auto sounds = course->AddComponent<FightAudioCtrl>();
    int frame = 0;
    for (auto _ : state) {
        for (int runner = 0; runner < 32; ++runner)
            if ((frame + 11 * runner) % 25 == 0)
                sounds->PlayAt({"trampoline"},
                               {static_cast<float>(runner % 8), 0, static_cast<float>(runner / 8)});
        ++frame;
        application.Loop().Step(std::chrono::microseconds(16'667));
    }
}
BENCHMARK(SoundsOfACrowd)->Unit(benchmark::kMicrosecond)->Iterations(600);

// The yardstick: as many poses as there are runners and obstacles.
void BlendedPoses(benchmark::State& state) {
    std::vector<Engine::BonePose> from(246), to(246), shown(246);
    for (std::size_t i = 0; i < from.size(); ++i) {
        from[i].Position = {static_cast<float>(i), 0, 0};
        to[i].Position = {static_cast<float>(i), 1, 0};
    }
    for (auto _ : state) {
        for (std::size_t i = 0; i < from.size(); ++i) shown[i] = Engine::BonePose::Mix(from[i], to[i], 0.5f);
        benchmark::DoNotOptimize(shown.data());
        benchmark::ClobberMemory();
    }
}
BENCHMARK(BlendedPoses)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Fight
