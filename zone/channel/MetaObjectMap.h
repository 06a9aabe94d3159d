#pragma once

#include <utility>

#include "framework/core/collections/HashMap.h"
#include "zone/channel/MetaObject.h"

namespace Varnis::Meta::Layout {

// A node that finds its children by keys.
template <class K, class V>
class MetaObjectMap : public MetaObjectContainer {
public:
    // False if the key is taken, or if the child already has a parent.
    bool AddChild(const K& key, const Ref<V>& child) {
        if (!child || byKey_.ContainsKey(key) || !MayJoin(*child)) return false;
        byKey_.Add(key, child);
        Enter(child, NumChildren());
        return true;
    }
    // Replaces the child under this key. Returns the former child, or null if there was none.
    Ref<V> PutChild(const K& key, const Ref<V>& child, bool disposeChild) {
        const Ref<V> former = GetChild(key);
        if (former == child) return former;
        TakeChild(key, disposeChild);
        AddChild(key, child);
        return former;
    }

    bool ContainsChildKey(const K& key) const { return byKey_.ContainsKey(key); }
    // Null if there is none.
    Ref<V> GetChild(const K& key) const { return byKey_.Get(key); }

    // Sets `child` to the child under this key. If there is none, adds the result of create(key) and returns
    // true. A new child that already has a parent is not added.
    template <class Create>
    bool TryCreateOrGet(const K& key, Ref<V>& child, Create&& create) {
        child = GetChild(key);
        if (child != nullptr) return false;
        child = create(key);
        AddChild(key, child);
        return true;
    }

    // Removes the child under this key. Null if there is none.
    Ref<V> TakeChild(const K& key, bool disposeChild) {
        const Ref<V> child = byKey_.RemoveByKey(key);
        if (child != nullptr) Part(child, disposeChild);
        return child;
    }

protected:
    void Disposing() override {
        MetaObjectContainer::Disposing();
        byKey_.Clear();
    }
    void Forget(const MetaObject& child) override {
        for (const auto& [key, held] : byKey_) {
            if (held.Get() != &child) continue;
            byKey_.RemoveByKey(K(key));
            return;
        }
    }

private:
    HashMap<K, Ref<V>> byKey_;
};

}  // namespace Varnis::Meta::Layout
