#pragma once

#include <type_traits>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/pool/CollectionPool.h"
#include "framework/core/types/ContainerTypes.h"
#include "framework/core/types/Value.h"
#include "framework/io/codec/AutoMemoryStream.h"

// Copies that share nothing with their source. Messages and records are written to a stream and read back:
// fields that are not written have the values of a new object. Null gives null. A type that the factory
// cannot write raises the stream's error.
namespace Varnis::IO::CloneUtils {

// False, and a null `copy`, if `src` is null.
bool TryClone(const Ref<const IExternalizableFactory>& factory, const Ref<Object>& src, Ref<Object>& copy);

template <class T>
Ref<T> Clone(const Ref<const IExternalizableFactory>& factory, const Ref<T>& src) {
    Ref<Object> copy;
    TryClone(factory, src.template Cast<Object>(), copy);
    return copy.template Cast<T>();
}
template <class T>
Ref<T> Clone(const Ref<T>& src, const Ref<const IExternalizableFactory>& factory) {
    return Clone(factory, src);
}
// The same with a buffer from the pool.
template <class T>
Ref<T> Clone(AbstractCollectionPool& pool, const Ref<const IExternalizableFactory>& factory,
             const Ref<T>& src) {
    const auto stream = pool.AllocAutoRelease<AutoMemoryStream>();
    stream->SetFactory(factory);
    return stream->Clone(src);
}

// Numbers, texts, enumerations and structures: what is copied by assigning it.
bool IsValueType(const TypeInfo& type);

// A copy of anything. Collections are copied with their elements, but maps keep the same keys. Objects copy
// themselves (ICloneable) or pass through the stream (ISerializable). Any other object is copied alone,
// without what its fields refer to.
Value CloneAny(const Ref<const IExternalizableFactory>& factory, const Value& src);

// The same for collections of known types.
template <class Element, class Collection>
Ref<Collection> CloneCollection(const Ref<const IExternalizableFactory>& factory,
                                const Ref<Collection>& src) {
    if constexpr (IsRef<Element> || std::is_same_v<Element, Value>) {
        return CloneAny(factory, src).template As<Ref<Collection>>();
    } else {
        return src != nullptr ? MakeRef<Collection>(*src) : nullptr;
    }
}
template <class T>
Ref<Array<T>> CloneArray(const Ref<const IExternalizableFactory>& factory, const Ref<Array<T>>& src) {
    return CloneCollection<T>(factory, src);
}
template <class T>
Ref<ArrayList<T>> CloneList(const Ref<const IExternalizableFactory>& factory, const Ref<ArrayList<T>>& src) {
    return CloneCollection<T>(factory, src);
}
template <class K, class V>
Ref<HashMap<K, V>> CloneMap(const Ref<const IExternalizableFactory>& factory, const Ref<HashMap<K, V>>& src) {
    return CloneCollection<V>(factory, src);
}

}  // namespace Varnis::IO::CloneUtils
