#pragma once

#include <utility>
#include <vector>

#include "framework/core/pool/ConcurrentBag.h"
#include "framework/core/pool/ObjectPool.h"

namespace Varnis {

// A pool for any number of threads. It obeys the settings of ObjectPools, so at first it keeps nothing: every
// Get makes a new object, and Release only runs the release callback.
template <class T = void>
class ConcurrentObjectPool : public ObjectPool<T> {
public:
    explicit ConcurrentObjectPool(ObjectPoolOnCreate<T> onCreate = nullptr,
                                  ObjectPoolOnGet<T> onGet = nullptr,
                                  ObjectPoolOnRelease<T> onRelease = nullptr)
        : ConcurrentObjectPool(PooledTypeOf<T>(), std::move(onCreate), std::move(onGet),
                               std::move(onRelease)) {}
    explicit ConcurrentObjectPool(const TypeInfo& type, ObjectPoolOnCreate<T> onCreate = nullptr,
                                  ObjectPoolOnGet<T> onGet = nullptr,
                                  ObjectPoolOnRelease<T> onRelease = nullptr)
        : ObjectPool<T>(type, std::move(onCreate), std::move(onGet), std::move(onRelease)) {}

    std::int32_t StackCount() const override { return idle_.Count(); }

    PooledObject<T> Get() override {
        PooledObject<T> object;
        if (!ObjectPools::EnableObjectPool()) {
            object = this->CreateNew();
        } else if (idle_.TryTake(object)) {
            ObjectPools::RecordOutPool(this->TypeOfObject(object));
        } else {
            object = this->CreateNew();
            ObjectPools::RecordAlloc(this->TypeOfObject(object));
        }
        this->CallOnGet(object);
        return object;
    }

    // The release callback runs whether or not the pool keeps the object. With statistics on, an object that
    // this thread released just before raises InvalidOperationException instead.
    void Release(PooledObject<T> object) override {
        const bool pooling = ObjectPools::EnableObjectPool();
        if (pooling && ObjectPools::EnableStatistics()) RefuseReleased(object);
        this->CallOnRelease(object);
        if (!pooling) return;

        const std::int32_t limit = ObjectPools::MaxObjectCount();
        if (limit > 0 && StackCount() >= limit) {
            ObjectPools::RecordDropPool(this->TypeOfObject(object));
        } else {
            ObjectPools::RecordInPool(this->TypeOfObject(object));
            idle_.Add(std::move(object));
        }
    }

    // Disposes and destroys each object that is idle now. One that returns to this pool when it is disposed
    // stays.
    void Clear() override {
        std::vector<PooledObject<T>> discarded;
        for (PooledObject<T> object; idle_.TryTake(object);) discarded.push_back(std::move(object));
        for (const PooledObject<T>& object : discarded) {
            auto* const pooling = this->template As<IPoolingObject>(object);
            if (pooling != nullptr) pooling->Dispose();
            if (auto* const disposable = this->template As<Disposable>(object)) disposable->Dispose();
            if (pooling != nullptr) pooling->Destory();
        }
    }

private:
    void RefuseReleased(const PooledObject<T>& object) const {
        PooledObject<T> next;
        if (idle_.TryPeek(next) && next == object)
            throw InvalidOperationException(
                "Internal error. Trying to destroy object that is already released to pool.");
    }

    ConcurrentBag<PooledObject<T>> idle_;
};

}  // namespace Varnis
