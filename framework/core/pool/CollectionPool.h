#pragma once

#include <algorithm>
#include <cstdint>
#include <shared_mutex>
#include <span>
#include <utility>
#include <vector>

#include "framework/core/collections/HashMap.h"
#include "framework/core/pool/AllocWrap.h"
#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/core/pool/PooledCollections.h"
#include "framework/core/pool/SingleThreadObjectPool.h"

namespace Varnis {

// One object pool for each type, made when it is first asked for. Its main use are temporary lists: borrowed
// for one step of an update, they are emptied and given back at the end of the scope.
//
//     const auto due = pool.AllocList<Ref<TimeTaskMS>>();
class AbstractCollectionPool {
public:
    virtual ~AbstractCollectionPool() = default;
    AbstractCollectionPool(const AbstractCollectionPool&) = delete;
    AbstractCollectionPool& operator=(const AbstractCollectionPool&) = delete;

    // Null when this type has no pool yet.
    virtual Ref<AbstractObjectPool> GetPool(const TypeInfo& type) const = 0;

    // Clears and forgets every pool. What is still borrowed goes back to the pool that it came from.
    virtual void Clear() = 0;

    // The callbacks are ignored when the pool exists already.
    template <class T>
    Ref<ObjectPool<T>> GetOrCreatePool(ObjectPoolOnCreate<T> onCreate = nullptr,
                                       ObjectPoolOnRelease<T> onRelease = nullptr) {
        return GetOrCreatePool<T>(PooledTypeOf<T>(), std::move(onCreate), std::move(onRelease));
    }
    // For a type that is known at run time only. A type has a pool of one of the two forms: to ask for the
    // other one raises InvalidCastException.
    Ref<ObjectPool<>> GetOrCreatePool(const TypeInfo& type, ObjectPoolOnCreate<> onCreate = nullptr);

    // An object of any class, as it was released. The caller gives it back by Release.
    template <class T>
    Ref<T> Alloc(ObjectPoolOnCreate<T> create = nullptr) {
        return GetOrCreatePool<T>(std::move(create))->Get();
    }
    Value Alloc(const TypeInfo& type, ObjectPoolOnCreate<> create = nullptr);
    template <class T>
    void Release(Ref<T> free) {
        GetPool(PooledTypeOf<T>()).template Cast<ObjectPool<T>>()->Release(std::move(free));
    }
    void Release(const Value& free);
    // An object that goes back to its pool at the end of the scope, like those of all functions below.
    template <class T>
    AllocWrap<T> AllocAutoRelease(ObjectPoolOnCreate<T> create = nullptr) {
        return Borrow(GetOrCreatePool<T>(std::move(create)));
    }

    // An empty list.
    template <class T = Value>
    AllocWrap<AutoReleaseList<T>> AllocList() {
        return AllocCollection<AutoReleaseList<T>>();
    }
    // A list with room for `source` elements, or filled by the function or from the collection `source`,
    // which may be null.
    template <class T = Value, class Source>
    AllocWrap<AutoReleaseList<T>> AllocList(const Source& source) {
        AllocWrap<AutoReleaseList<T>> list = AllocList<T>();
        Prepare<T>(*list, source);
        return list;
    }
    template <class K, class V>
    AllocWrap<AutoReleaseMap<K, V>> AllocMap() {
        return AllocCollection<AutoReleaseMap<K, V>>();
    }
    template <class T = Value>
    AllocWrap<AutoReleaseStack<T>> AllocStack() {
        return AllocCollection<AutoReleaseStack<T>>();
    }

    AllocWrap<AutoReleaseStringWriter> AllocStringWriter();

    // `length` elements: the first of `added`, then default values.
    template <class T>
    AllocWrap<std::vector<T>> AllocArray(std::int32_t length, std::span<const T> added) {
        AllocWrap<std::vector<T>> array = AllocAutoRelease<std::vector<T>>();
        array->assign(added.begin(), added.begin() + std::min<std::size_t>(length, added.size()));
        array->resize(length);
        return array;
    }

protected:
    explicit AbstractCollectionPool(bool forOneThread) : forOneThread_(forOneThread) {}

    // Returns the pool that the type has afterwards, which may come from another thread that was quicker.
    virtual Ref<AbstractObjectPool> AddPool(const TypeInfo& type, Ref<AbstractObjectPool> pool) = 0;

private:
    template <class T>
    Ref<ObjectPool<T>> GetOrCreatePool(const TypeInfo& type, ObjectPoolOnCreate<T> onCreate,
                                       ObjectPoolOnRelease<T> onRelease) {
        Ref<AbstractObjectPool> pool = GetPool(type);
        if (!pool && forOneThread_) {
            pool = AddPool(type, MakeRef<SingleThreadObjectPool<T>>(type, std::move(onCreate), nullptr,
                                                                    std::move(onRelease)));
        } else if (!pool) {
            pool = AddPool(type, MakeRef<ConcurrentObjectPool<T>>(type, std::move(onCreate), nullptr,
                                                                  std::move(onRelease)));
        }
        return pool.template Cast<ObjectPool<T>>();
    }

    template <class T>
    static AllocWrap<T> Borrow(Ref<ObjectPool<T>> pool) {
        Ref<T> object = pool->Get();
        return AllocWrap<T>(std::move(object), std::move(pool));
    }

    template <class Collection>
    AllocWrap<Collection> AllocCollection() {
        return Borrow(GetOrCreatePool<Collection>(nullptr, ClearReleased<Collection>));
    }

    const bool forOneThread_;
};

// For any number of threads; what one thread borrowed another may give back. The settings of ObjectPools
// apply, by which every list is a new one at first.
class CollectionPool : public AbstractCollectionPool {
public:
    CollectionPool() : AbstractCollectionPool(false) {}

    // The pools that the whole process shares.
    static CollectionPool& Shared();

    Ref<AbstractObjectPool> GetPool(const TypeInfo& type) const override;
    void Clear() override;

protected:
    Ref<AbstractObjectPool> AddPool(const TypeInfo& type, Ref<AbstractObjectPool> pool) override;

private:
    mutable std::shared_mutex lock_;
    HashMap<const TypeInfo*, Ref<AbstractObjectPool>> pools_;
};

// For one thread only, without any lock. Its pools keep everything, so borrowing a list again allocates
// nothing. Dispose it after everything that borrows from it.
class SingleThreadCollectionPool : public AbstractCollectionPool {
public:
    SingleThreadCollectionPool() : AbstractCollectionPool(true) {}

    Ref<AbstractObjectPool> GetPool(const TypeInfo& type) const override;
    void Clear() override;
    void Dispose() { Clear(); }

protected:
    Ref<AbstractObjectPool> AddPool(const TypeInfo& type, Ref<AbstractObjectPool> pool) override;

private:
    HashMap<const TypeInfo*, Ref<AbstractObjectPool>> pools_;
};

}  // namespace Varnis
