#pragma once

#include <concepts>
#include <iterator>
#include <stack>
#include <type_traits>
#include <vector>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/pool/ObjectPool.h"
#include "framework/core/stream/StringWriter.h"
#include "framework/core/types/Value.h"

// The temporary collections that pools lend. Without an element type they hold boxed values.
namespace Varnis {

template <class T = Value>
class AutoReleaseList : public ArrayList<T> {};

template <class K, class V>
class AutoReleaseMap : public HashMap<K, V> {};

template <class T = Value>
class AutoReleaseStack : public std::stack<T, std::vector<T>> {
public:
    void Clear() { this->c.clear(); }
};

class AutoReleaseStringWriter : public IO::StringWriter {
public:
    void Clear() { Output().clear(); }
};

// The release callback of their pools: a collection is emptied when it is given back.
template <class Collection>
void ClearReleased(ObjectPool<Collection>&, const Ref<Collection>& released) {
    released->Clear();
}

// Prepares an empty list for AllocList. `source` is a capacity, a function that fills the list, or any
// collection, which may be given by a reference or pointer that is null.
template <class T, class Source>
void Prepare(ArrayList<T>& list, const Source& source) {
    if constexpr (std::integral<Source>) {
        if (source > list.Capacity()) list = ArrayList<T>(source);
    } else if constexpr (std::invocable<const Source&, ArrayList<T>&>) {
        source(list);
    } else if constexpr (requires { std::begin(source); }) {
        list.AddRange(source);
    } else {
        if (source != nullptr) list.AddRange(*source);
    }
}

}  // namespace Varnis
