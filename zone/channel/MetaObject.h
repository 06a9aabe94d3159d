#pragma once

#include <cstdint>
#include <exception>
#include <memory>
#include <string>

#include "base/events/Event.h"
#include "framework/core/base/Disposable.h"
#include "framework/core/base/Symbols.h"
#include "framework/core/base/Text.h"
#include "framework/core/components/ChildList.h"
#include "framework/core/components/OwnedComponents.h"
#include "framework/core/types/Value.h"

namespace Varnis::Meta::Layout {

class MetaObject;
class MetaObjectContainer;
class MetaStage;

// What gives a node something to do.
class MetaObjectComponent : public Components::OwnedComponent<MetaObject> {
public:
    void InternalUpdate() { OnUpdate(); }

protected:
    void Disposing() override {}

    // Once a tick, before the node itself.
    virtual void OnUpdate() {}
};

// For nodes of the class T alone.
template <class T>
class MetaObjectComponentOf : public MetaObjectComponent {
public:
    T* Owner() const noexcept { return static_cast<T*>(MetaObjectComponent::Owner()); }

    void InternalAdded(MetaObject& owner) override;
};

// Something that lives as long as others need it, and is ticked with them. A MetaStage ticks a whole tree of
// them, on one thread. A node begins without a parent; who has one is refused by all others. Whoever derives
// from it overrides the hooks; others listen to its events, which follow the hooks.
class MetaObject : public Disposable, public ListenerOwner {
public:
    using UpdateEvent = Event<MetaObject&, std::int32_t /*intervalMS*/>;
    using ComponentList = Components::OwnedComponents<MetaObject, MetaObjectComponent>;

    Text Name;
    Value Tag;

    // Both null when there is none.
    MetaObjectContainer* Parent() const noexcept { return parent_; }
    MetaStage* Root() const noexcept;
    // Nothing for a node without a parent.
    void RemoveFromParent(bool dispose);

    // At most one of each class. They outlive the end of their node.
    ComponentList& Components();

    UpdateEvent Update;     // before the children
    UpdateEvent EndUpdate;  // after them
    // What went wrong here. It is logged as long as nobody listens.
    Event<MetaObject&, const std::exception_ptr&> Error;

    // Its name, or else that of its class.
    std::string ToString() const;

protected:
    MetaObject() = default;
    void Disposing() override { OnDisposingEvents(); }

    // `parent` is known in both.
    virtual void OnAdded(MetaObjectContainer& /*parent*/) {}
    virtual void OnRemoved(MetaObjectContainer& /*parent*/) {}
    virtual void OnUpdate(std::int32_t /*intervalMS*/) {}
    virtual void OnUpdateChilds(std::int32_t /*intervalMS*/) {}
    // After the children.
    virtual void OnEndUpdate(std::int32_t /*intervalMS*/) {}
    // Lets go of all who listen. Overrides call the one of their base.
    virtual void OnDisposingEvents();

    void InternalUpdate(std::int32_t intervalMS);
    void InvokeError(const std::exception_ptr& error);

private:
    friend MetaObjectContainer;

    MetaObjectContainer* parent_ = nullptr;
    std::unique_ptr<ComponentList> components_;  // made with the first one
};

// A node with others below it, in the order in which they came. MetaObjectList, MetaObjectMap and MetaStage
// say how one adds them. A walk goes over the children of its beginning, whatever joins or leaves meanwhile.
class MetaObjectContainer : public MetaObject,
                            protected Components::ChildList<MetaObjectContainer, MetaObject> {
public:
    ~MetaObjectContainer() override;

    Event<MetaObjectContainer&, const Ref<MetaObject>&> OnAddChild;
    Event<MetaObjectContainer&, const Ref<MetaObject>&> OnRemoveChild;

    using ChildList::NumChildren;
    // False when it is no child of this node. While it leaves, and is disposed of, it still knows its parent.
    using ChildList::RemoveChild;

    // Whether it is this node, or anywhere below it.
    bool ContainsChild(const MetaObject& child) const;

    // Calls `visitor` with all children of the class V. With `recursion` also with what is below them: first
    // all children, then those of the first one, and so on.
    template <class V = MetaObject, class Visitor>
    void ForEachChildren(Visitor&& visitor, bool recursion = false) const {
        FindChild<V>(
            [&](const Ref<V>& child) {
                visitor(child);
                return false;
            },
            recursion);
    }
    // The first one in the same order that the predicate accepts; null when there is none.
    template <class V = MetaObject, class Predicate>
    Ref<V> FindChild(Predicate&& predicate, bool recursion = false) const {
        const Snapshot children = Children();
        if (!children) return nullptr;
        for (const Ref<MetaObject>& child : *children)
            if (const Ref<V> typed = child.As<V>(); typed != nullptr && predicate(typed)) return typed;
        if (recursion)
            for (const Ref<MetaObject>& child : *children)
                if (const auto container = child.As<MetaObjectContainer>())
                    if (const Ref<V> found = container->FindChild<V>(predicate, true)) return found;
        return nullptr;
    }

protected:
    MetaObjectContainer() = default;
    // Disposes of all children, too.
    void Disposing() override;

    virtual void OnChildAdded(const Ref<MetaObject>& /*child*/) {}
    virtual void OnChildRemoved(const Ref<MetaObject>& /*child*/) {}
    // For who keeps more than the list of its children; the first step in which one leaves.
    virtual void Forget(const MetaObject& /*child*/) {}

    void OnUpdateChilds(std::int32_t intervalMS) override;
    void OnDisposingEvents() override;

    // Whether the child may come here. A node in itself, or in what is below it, is an error.
    bool MayJoin(const MetaObject& child) const;
    // After MayJoin.
    void Enter(const Ref<MetaObject>& child, int index);
    // After Forget.
    void Part(const Ref<MetaObject>& child, bool dispose);

private:
    friend ChildList;

    bool Join(const Ref<MetaObject>& child, int index);
    void Leave(const Ref<MetaObject>& child, bool dispose);
};

// Children that stand in an order of their own; see ChildList.
template <class V>
class MetaObjectList : public MetaObjectContainer {
public:
    using MetaObjectContainer::GetChildIndex;
    using MetaObjectContainer::RemoveChildAt;
    using MetaObjectContainer::RemoveChildren;
    using MetaObjectContainer::SetChildIndex;
    using MetaObjectContainer::SwapChildren;
    using MetaObjectContainer::SwapChildrenAt;

    bool AddChild(const Ref<V>& child) { return MetaObjectContainer::AddChild(child); }
    bool AddChildAt(const Ref<V>& child, int index) { return MetaObjectContainer::AddChildAt(child, index); }
    Ref<V> GetChildAt(int index) const { return MetaObjectContainer::GetChildAt(index).template Cast<V>(); }
};

template <class T>
void MetaObjectComponentOf<T>::InternalAdded(MetaObject& owner) {
    if (dynamic_cast<T*>(&owner) == nullptr)
        throw Exception("Type " + FullNameOf(typeid(owner)) + " is Not " + FullNameOf(typeid(T)));
    MetaObjectComponent::InternalAdded(owner);
}

}  // namespace Varnis::Meta::Layout
