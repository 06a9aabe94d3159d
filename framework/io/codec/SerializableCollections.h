#pragma once

#include <utility>

#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/HashMap.h"
#include "framework/io/stream/IExternalizable.h"

namespace Varnis::IO {

// Bases of objects that are a list or a dictionary and travel as one object. Derived classes define how they
// are written.

template <class T>
class SerializableList : public Object, public virtual IExternalizable, public ArrayList<T> {
protected:
    SerializableList() = default;
    explicit SerializableList(ArrayList<T> list) : ArrayList<T>(std::move(list)) {}
};

template <class K, class V>
class SerializableDictionary : public Object, public virtual IExternalizable, public HashMap<K, V> {
public:
    // These two look only at the key of the pair.
    bool Contains(const std::pair<K, V>& entry) const { return this->ContainsKey(entry.first); }
    bool Remove(const std::pair<K, V>& entry) { return Remove(entry.first); }
    bool Remove(KeyArgument<K> key) { return HashMap<K, V>::Remove(key); }

protected:
    SerializableDictionary() = default;
    explicit SerializableDictionary(HashMap<K, V> map) : HashMap<K, V>(std::move(map)) {}
};

}  // namespace Varnis::IO
