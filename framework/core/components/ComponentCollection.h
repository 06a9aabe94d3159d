#pragma once

#include <algorithm>
#include <functional>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/collections/ArrayList.h"
#include "framework/core/collections/Components.h"
#include "framework/core/collections/HashMap.h"
#include "framework/core/collections/Visitors.h"
#include "framework/core/components/ComponentTagAttribute.h"
#include "framework/core/components/IComponent.h"
#include "framework/core/threading/Task.h"

namespace Varnis::Components {

// The components of one owner, at most one for each class. T is the owner's base class of components.
//
// A component is found by its key: its own class, or the class that was asked for when the collection created
// it. The collection owns its components: removing one disposes it, and so does disposing the collection.
//
// Visits follow the comparison given at construction, without one the order of adding. A visitor must not add
// or remove components; if it does, the next step of the visit raises InvalidOperationException.
template <class T>
class ComponentCollection : public Disposable {
public:
    using Comparison = std::function<int(const T& a, const T& b)>;

    explicit ComponentCollection(Comparison compare = nullptr) : compare_(std::move(compare)) {}

    // A component was added and can be found already. If a listener throws, the component is taken out again.
    Event<const Ref<T>&> OnAdded;
    // A component was removed and is disposed next. Not raised when the collection itself is disposed.
    Event<const Ref<T>&> OnRemoved;

    int Count() const { return components_.Count(); }

    // ---- Which class belongs to a tag that the other side names

    // Replaces an earlier class of the same tag.
    void RegisterComponentTag(int tag, const TypeInfo& type) { tags_.Put(tag, &type); }
    // Registers the class under the tag of its ComponentTagAttribute; a class without one is left out.
    void RegisterComponentTag(const TypeInfo& type) {
        if (const auto attribute = ComponentTagAttribute::Of(type))
            RegisterComponentTag(attribute->Tag(), type);
    }
    template <class C>
    void RegisterComponentTag() {
        RegisterComponentTag(TypeOf<C>());
    }
    // Null when no class is registered for the tag.
    const TypeInfo* GetRegistryComponentType(int tag) const { return tags_.Get(tag); }

    // ---- Adding. Each fails with false or null when its key is present, and then creates and changes
    // nothing.

    bool TryAddComponent(const Ref<T>& component) { return TryStore(component->GetType(), component); }
    // A component that is no T raises InvalidCastException.
    template <class C>
    Ref<C> AddComponent(const Ref<C>& component) {
        return TryAddComponent(component.template Cast<T>()) ? component : Ref<C>();
    }

    // A new component of the given type. False, too, when its objects are no T.
    bool TryAddComponent(const TypeInfo& type, Ref<T>& component) {
        component = nullptr;
        if (components_.ContainsKey(&type)) return false;
        const Ref<T> created = CreateObject(type).template As<T>();
        if (!created || !TryStore(type, created)) return false;
        component = created;
        return true;
    }
    Ref<T> AddComponent(const TypeInfo& type) {
        Ref<T> component;
        TryAddComponent(type, component);
        return component;
    }

    // A new C, or what `create` gives in its place.
    template <class C>
    bool TryAddComponentAs(Ref<C>& component) {
        return TryAddComponentAs(component, [] { return MakeRef<C>(); });
    }
    template <class C, class Create>
    bool TryAddComponentAs(Ref<C>& component, Create create) {
        component = nullptr;
        if (components_.ContainsKey(&TypeOf<C>())) return false;
        const Ref<C> created = create();
        if (!TryStore(TypeOf<C>(), created.template Cast<T>())) return false;
        component = created;
        return true;
    }
    template <class C>
    Ref<C> AddComponentAs() {
        Ref<C> component;
        TryAddComponentAs(component);
        return component;
    }

    // The component under the key C, created when there is none. Returns true in both cases; false only when
    // `create` gives null, which adds nothing.
    template <class C>
    bool TryGetOrCreateComponentAs(Ref<C>& component) {
        return TryGetOrCreateComponentAs(component, [] { return MakeRef<C>(); });
    }
    template <class C, class Create>
    bool TryGetOrCreateComponentAs(Ref<C>& component, Create create) {
        if (TryGetComponentAs(component, false)) return true;
        component = create();
        if (!component) return false;
        // This can only fail when `create` itself has added a component under this key.
        if (!TryStore(TypeOf<C>(), component.template Cast<T>())) throw DuplicateKeyException();
        return true;
    }
    template <class C>
    Ref<C> GetOrAddComponentAs() {
        Ref<C> component;
        TryGetOrCreateComponentAs(component);
        return component;
    }

    // ---- Finding

    // The component under exactly this key. If there is none and `inherit` is true, the first one, in the
    // order of adding as HashMap keeps it, whose key derives from `type` or implements it.
    bool TryGetComponent(const TypeInfo& type, Ref<T>& component, bool inherit) const {
        component = components_.Get(&type);
        if (component || !inherit) return component != nullptr;
        for (const auto& [key, candidate] : components_) {
            if (!type.IsAssignableFrom(*key)) continue;
            component = candidate;
            return true;
        }
        return false;
    }
    Ref<T> GetComponent(const TypeInfo& type, bool inherit) const {
        Ref<T> component;
        TryGetComponent(type, component, inherit);
        return component;
    }
    template <class C>
    bool TryGetComponentAs(Ref<C>& component, bool inherit) const {
        component = GetComponent(TypeOf<C>(), inherit).template Cast<C>();
        return component != nullptr;
    }
    template <class C>
    Ref<C> GetComponentAs(bool inherit) const {
        return GetComponent(TypeOf<C>(), inherit).template Cast<C>();
    }

    // ---- Removing

    // Removes and disposes the component under exactly this key; false when there is none.
    bool TryRemoveComponent(const TypeInfo& type, Ref<T>& component) {
        component = components_.RemoveByKey(&type);
        if (!component) return false;
        const Ref<T> removed = component;
        list_->Remove(removed);
        Leave(removed);
        OnRemoved(removed);
        removed->Dispose();
        return true;
    }

    // ---- Visiting, until a visitor that returns bool returns true. ForEach returns whether one did.

    template <class Visitor>
    bool ForEach(Visitor visitor) const {
        // The visitor may remove the component, or end this collection.
        const List list = list_;
        return list && list->ForEach([&visitor](Ref<T> component) { return StopsAt(visitor, component); });
    }
    // `predicate` takes a component and `result`, which becomes R's default when no call returns true.
    template <class Predicate, class R>
    bool ForEach(Predicate predicate, R& result) const {
        if (ForEach([&](const Ref<T>& component) -> bool { return predicate(component, result); }))
            return true;
        result = R();
        return false;
    }

    // Like ForEach, but only for components that are a C.
    template <class C, class Visitor>
    bool ForEachAs(Visitor visitor) const {
        return ForEach([&visitor](const Ref<T>& component) {
            const Ref<C> typed = component.template As<C>();
            return typed && StopsAt(visitor, typed);
        });
    }
    template <class C, class Predicate, class R>
    bool ForEachAs(Predicate predicate, R& result) const {
        if (ForEachAs<C>([&](const Ref<C>& component) -> bool { return predicate(component, result); }))
            return true;
        result = R();
        return false;
    }

    // Awaits visitor(component) for one component after the other. The first failure ends the visit.
    template <class Visitor>
    Task<void> ForEachAsync(Visitor visitor) const {
        // The collection may be gone when a wait ends.
        const List list = list_;
        if (!list) co_return;
        for (const Ref<T>& item : *list) {
            const Ref<T> component = item;
            co_await visitor(component);
        }
    }

protected:
    // What this throws takes the component out again.
    virtual void Join(const Ref<T>& component) { OnAdded(component); }
    // Also called when the collection itself is disposed.
    virtual void Leave(const Ref<T>& /*component*/) {}

    void Disposing() override {
        OnAdded.Clear();
        OnRemoved.Clear();
        // A component that leaves may look for others, or take them along.
        Ref<T> removed;
        while (list_ && list_->Count() > 0) TryRemoveComponent(KeyOf((*list_)[0]), removed);
        tags_.Clear();
    }

private:
    using List = Ref<ArrayList<Ref<T>>>;

    const TypeInfo& KeyOf(const Ref<T>& component) const {
        const auto has = [&](const auto& entry) { return entry.value == component; };
        return *(*std::ranges::find_if(components_, has)).key;
    }
    // False when the key is present or the component is null.
    bool TryStore(const TypeInfo& key, const Ref<T>& component) {
        if (!component || !components_.TryAdd(&key, component)) return false;
        if (!list_) list_ = MakeRef<ArrayList<Ref<T>>>();
        list_->Add(component);
        if (compare_) list_->Sort([this](const Ref<T>& a, const Ref<T>& b) { return compare_(*a, *b); });
        try {
            Join(component);
        } catch (...) {
            list_->Remove(component);
            components_.RemoveByKey(&key);
            throw;
        }
        return true;
    }

    Comparison compare_;
    // In the order of visits; made with the first component.
    List list_;
    HashMap<const TypeInfo*, Ref<T>> components_;
    HashMap<int, const TypeInfo*> tags_;
};

}  // namespace Varnis::Components
