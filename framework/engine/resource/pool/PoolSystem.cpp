/*
 * Maps each pool type to its one pool, which Clear empties but keeps, because ObjectPool and
 * LinkedListNodePool hold static references to theirs.
 */
#include "framework/engine/resource/pool/PoolSystem.h"

#include <map>

#include "platform/engine/Application.h"

namespace Code::System::Pool {

namespace {

using Pools = std::map<std::type_index, std::unique_ptr<ICleanable>>;

Pools& AllPools(void (*onLowMemory)()) {
    static auto& pools = *[&] {
        Engine::Application::LowMemory().Add(onLowMemory);
        return new Pools();
    }();
    return pools;
}

}  // namespace

std::unique_ptr<ICleanable>& PoolSystem::PoolOf(std::type_index type) {
    // A new type gets a null entry. A std::map does not move its entries, so the reference stays
    // valid while a pool's constructor adds others.
    return AllPools(&ApplicationOnLowMemory)[type];
}

void PoolSystem::Clear() {
    for (const auto& [type, pool] : AllPools(&ApplicationOnLowMemory)) {
        if (pool) pool->Clear();
    }
}

void PoolSystem::ReportSecondRelease() {
    Engine::Application::Current().Log().Error("The object has been released!");
}

}  // namespace Code::System::Pool
