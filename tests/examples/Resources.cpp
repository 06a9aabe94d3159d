// Declares the names that the examples in the headers of framework/engine use.

#include "framework/engine/resource/bundles/ABSystem.h"
#include "framework/engine/resource/pool/LinkedListNodePool.h"
#include "framework/engine/resource/pool/ObjectPool.h"
#include "framework/engine/resource/tasks/ResourceSystem.h"
#include "framework/engine/resource/world/SingleSystem.h"
#include "framework/engine/resource/world/TickSystem.h"
#include "platform/engine/assets/AudioClip.h"

namespace {

void LinkedListNodePoolExample(std::list<int>& numbers) {
    using Code::System::Pool::LinkedListNodePool;
#include "framework/engine/resource/pool/LinkedListNodePool.h.example"
}

struct Effect : Code::System::Pool::IPoolable {
    void Clear() override;
    void Dispose() override;
    void Start();
};
void ObjectPoolExample() {
    using namespace Code::System::Pool;
#include "framework/engine/resource/pool/ObjectPool.h.example"
}

namespace SingleSystemExample {
using Code::System::World::SingleSystem;
#include "framework/engine/resource/world/SingleSystem.h.example"
}  // namespace SingleSystemExample

void Wear(const std::shared_ptr<Engine::Mesh>& hat);
void ABSystemExample() {
    using namespace Code::System::AB;
    using Code::System::Pool::Pooled;
#include "framework/engine/resource/bundles/ABSystem.h.example"
}

void Wear(Engine::GameObject& hat);
Varnis::Task<> ResourceSystemExample(Code::System::Resource::SceneObjectCompletedHandler wear,
                                     Code::System::Resource::AssetCompletedHandler<Engine::AudioClip> hear) {
    using namespace Code::System::Resource;
    using Code::System::Pool::Pooled;
#include "framework/engine/resource/tasks/ResourceSystem.h.example"
}

void Blink(int index);
void TickSystemExample() {
    using Code::System::Tick::TickSystem;
#include "framework/engine/resource/world/TickSystem.h.example"
}

}  // namespace
