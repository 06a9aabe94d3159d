#pragma once

#include "framework/core/pool/AllocWrap.h"
#include "framework/core/pool/ConcurrentObjectPool.h"
#include "framework/core/pool/PooledCollections.h"

namespace Varnis {

// Temporary lists and stacks of T for any thread, without a CollectionPool. There is one pool of each for
// every element type. Without T the elements are boxed values.
//
//     const auto copy = CollectionObjectPool<Text>::AllocList(names);
template <class T = Value>
class CollectionObjectPool {
public:
    CollectionObjectPool() = delete;

    // An empty list.
    static AllocWrap<AutoReleaseList<T>> AllocList() { return Alloc<AutoReleaseList<T>>(); }

    // A list with room for `source` elements, or filled by the function or from the collection `source`,
    // which may be null.
    template <class Source>
    static AllocWrap<AutoReleaseList<T>> AllocList(const Source& source) {
        AllocWrap<AutoReleaseList<T>> list = AllocList();
        Prepare<T>(*list, source);
        return list;
    }

    static AllocWrap<AutoReleaseStack<T>> AllocStack() { return Alloc<AutoReleaseStack<T>>(); }

private:
    template <class Collection>
    static AllocWrap<Collection> Alloc() {
        static const auto& pool = *new Ref<ObjectPool<Collection>>(
            MakeRef<ConcurrentObjectPool<Collection>>(nullptr, nullptr, ClearReleased<Collection>));
        return AllocWrap<Collection>(pool->Get(), pool);
    }
};

}  // namespace Varnis
