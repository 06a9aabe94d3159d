/*
 * Finds or makes the pool of a type and leaves the lending to it. Requests by TypeInfo reach the
 * private GetOrCreatePool template, which calls GetPool and, on null, AddPool; the two registries
 * implement these with and without a lock.
 */
#include "framework/core/pool/CollectionPool.h"

#include <mutex>

namespace Varnis {

Ref<ObjectPool<>> AbstractCollectionPool::GetOrCreatePool(const TypeInfo& type,
                                                          ObjectPoolOnCreate<> onCreate) {
    return GetOrCreatePool<void>(type, std::move(onCreate), nullptr);
}

Value AbstractCollectionPool::Alloc(const TypeInfo& type, ObjectPoolOnCreate<> create) {
    return GetOrCreatePool(type, std::move(create))->Get();
}

// The pool is looked up by the value's own type, which must therefore be the type that Alloc was
// asked for.
void AbstractCollectionPool::Release(const Value& free) {
    GetPool(free.Type()).Cast<ObjectPool<>>()->Release(free);
}

AllocWrap<AutoReleaseStringWriter> AbstractCollectionPool::AllocStringWriter() {
    return AllocCollection<AutoReleaseStringWriter>();
}

CollectionPool& CollectionPool::Shared() {
    static auto& shared = *new CollectionPool();
    return shared;
}

Ref<AbstractObjectPool> CollectionPool::GetPool(const TypeInfo& type) const {
    const std::shared_lock lock(lock_);
    return pools_.Get(&type);
}

void CollectionPool::Clear() {
    // Objects that are thrown away may call this registry.
    HashMap<const TypeInfo*, Ref<AbstractObjectPool>> old;
    {
        const std::scoped_lock lock(lock_);
        std::swap(old, pools_);
    }
    // The lock is not recursive, so it must be free by now: an object that asks for a pool while
    // it is disposed would otherwise block.
    for (const Ref<AbstractObjectPool>& pool : old.Values()) pool->Clear();
}

Ref<AbstractObjectPool> CollectionPool::AddPool(const TypeInfo& type, Ref<AbstractObjectPool> pool) {
    const std::scoped_lock lock(lock_);
    // Two threads may both have found no pool. The second TryAdd then changes nothing, and both
    // get the first one's pool.
    pools_.TryAdd(&type, std::move(pool));
    return pools_.Get(&type);
}

Ref<AbstractObjectPool> SingleThreadCollectionPool::GetPool(const TypeInfo& type) const {
    return pools_.Get(&type);
}

void SingleThreadCollectionPool::Clear() {
    // Emptying the map first keeps the loop valid if a disposed object adds a pool meanwhile.
    const auto old = std::exchange(pools_, {});
    for (const Ref<AbstractObjectPool>& pool : old.Values()) pool->Clear();
}

Ref<AbstractObjectPool> SingleThreadCollectionPool::AddPool(const TypeInfo& type,
                                                            Ref<AbstractObjectPool> pool) {
    pools_.Add(&type, pool);
    return pool;
}

}  // namespace Varnis
