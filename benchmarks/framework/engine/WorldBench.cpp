/*
 * Measures how long four resource systems take to update when there is nothing to load and nothing
 * to drop. The watch system is first given 100 pooled wrappers, each with a live scene object. The
 * yardstick only resolves as many handles.
 */
#include <benchmark/benchmark.h>
#include <vector>

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/resource/objects/WrapGOWatchSystem.h"
#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/tasks/ResourceSystemImpl.h"
#include "framework/engine/resource/world/TickSystem.h"

namespace {

using Code::System::Pool::ObjectPool;
using Code::System::Pool::Pooled;
using Engine::GameObject;
using Engine::Handle;

constexpr int kObjects = 100;

// The smallest wrapper that can be watched: a handle and the way back to the pool. Caching is left
// out, so CacheOrClear ignores its time and disposes at once.
class Watched final : public Code::System::Resource::IWrapGO {
public:
    Handle<GameObject> Shown;

    const Handle<GameObject>& SceneObject() const override { return Shown; }
    void CacheOrClear(float) override { Dispose(); }
    void Clear() override { Shown = nullptr; }
    void Dispose() override {
        // Empties the handle before the release, so that an idle wrapper in the pool does not
        // point to an old scene object.
        Clear();
        ObjectPool<Watched>::Release(*this);
    }
};

// The time that all systems together take in a frame in which nothing happens. They watch 100 objects.
void PassWithNothingToDo(benchmark::State& state) {
    Engine::Application application;
    for (int i = 0; i < kObjects; ++i) {
        const Pooled<Watched> wrap = ObjectPool<Watched>::Get();
        // The objects stay in the scene during the measurement, so no wrapper loses its object.
        wrap->Shown = application.Scenes().Create("object");
        Code::System::WrapGOWatch::WrapGOWatchSystem::Add(wrap);
    }
    Code::System::World::BaseSystem* const systems[] = {
        &Code::System::Tick::TickSystemImpl::Inst(), &Code::System::AB::ABSystemImpl::Inst(),
        &Code::System::Resource::ResourceSystemImpl::Inst(),
        &Code::System::WrapGOWatch::WrapGOWatchSystemImpl::Inst()};
    for (auto _ : state)
        for (auto* const system : systems) system->Update(0.01f);
}
BENCHMARK(PassWithNothingToDo);

void YardstickLookAtHandles(benchmark::State& state) {
    Engine::Application application;
    std::vector<Handle<GameObject>> objects;
    for (int i = 0; i < kObjects; ++i) objects.push_back(application.Scenes().Create("object"));
    for (auto _ : state)
        for (const Handle<GameObject>& object : objects) benchmark::DoNotOptimize(object.Get());
}
BENCHMARK(YardstickLookAtHandles);

}  // namespace
