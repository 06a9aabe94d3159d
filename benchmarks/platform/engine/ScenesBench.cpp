/*
 * Measures what a scene full of objects costs when the Manager singleton is fetched and when a
 * whole frame is stepped. Both benchmarks fill a new Application with as many slider objects as
 * their argument says, before the timed loop starts. A find in a small hash map keyed by type
 * gives the time to compare the singleton look-up with.
 */
#include <benchmark/benchmark.h>
#include <typeindex>
#include <unordered_map>

#include "platform/engine/Application.h"
#include "platform/engine/scene/SceneSingleton.h"
#include "platform/engine/scene/Widgets.h"

namespace {

class Manager : public Global::Common::SceneSingleton<Manager> {
public:
    static constexpr std::string_view kFullTypeName = "Manager";
    using SceneSingleton::SceneSingleton;
};

// Finding a singleton among many objects must take about as long as one look-up by type.
void SceneSingletonInstance(benchmark::State& state) {
    Engine::Application application;
    for (int i = 0; i < state.range(0); ++i) {
        application.Scenes().Create("object")->AddComponent<Engine::Slider>();
    }
    for (auto _ : state) benchmark::DoNotOptimize(&Manager::Instance());
}
// If the cost does not grow with the scene, both runs show about the same time.
BENCHMARK(SceneSingletonInstance)->Arg(10)->Arg(100'000);

void YardstickLookUpByType(benchmark::State& state) {
    const std::unordered_map<std::type_index, int> types = {{typeid(Manager), 1},
                                                            {typeid(Engine::Slider), 2}};
    for (auto _ : state) benchmark::DoNotOptimize(types.find(typeid(Manager)));
}
BENCHMARK(YardstickLookUpByType);

// A frame in which every object gets its Update.
void UpdateOfObjects(benchmark::State& state) {
    Engine::Application application;
    for (int i = 0; i < state.range(0); ++i) {
        application.Scenes().Create("object")->AddComponent<Engine::Slider>();
    }
    for (auto _ : state) application.Loop().Step(std::chrono::milliseconds(10));
    // Counts updated objects, not frames: 3 frames of 10'000 objects make 30'000 items.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(UpdateOfObjects)->Arg(10'000);

}  // namespace
