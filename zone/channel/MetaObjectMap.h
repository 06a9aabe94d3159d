#pragma once

#include <utility>

#include "framework/core/collections/HashMap.h"
#include "zone/channel/MetaObject.h"

namespace Varnis::Meta::Layout {

// Children under their keys.
template <class K, class V>
class MetaObjectMap : public MetaObjectContainer {
public:
    // False when there is one under this key, or when the child has a parent.
    bool AddChild(const K& key, const Ref<V>& child) {
        if (!child || byKey_.ContainsKey(key) || !MayJoin(*child)) return false;
        byKey_.Add(key, child);
        Enter(child, NumChildren());
        return true;
    }
    // In the place of the one under this key, which it returns; null when there was none.
    Ref<V> PutChild(const K& key, const Ref<V>& child, bool disposeChild) {
        const Ref<V> former = GetChild(key);
        if (former == child) return former;
        TakeChild(key, disposeChild);
        AddChild(key, child);
        return former;
    }

    bool ContainsChildKey(const K& key) const { return byKey_.ContainsKey(key); }
    // Null when there is none.
    Ref<V> GetChild(const K& key) const { return byKey_.Get(key); }

    // Answers true when it had to be created, by create(key). One that has a parent already is not added.
    template <class Create>
    bool TryCreateOrGet(const K& key, Ref<V>& child, Create&& create) {
        child = GetChild(key);
        if (child != nullptr) return false;
        child = create(key);
        AddChild(key, child);
        return true;
    }

    // Null when there is none.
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
