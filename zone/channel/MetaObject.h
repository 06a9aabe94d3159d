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

namespace Varnis {
class AbstractCollectionPool;
}

namespace Varnis::Meta::Layout {

class MetaObject;
class MetaObjectContainer;
class MetaStage;

// A component of a node, which is updated together with it.
class MetaObjectComponent : public Components::OwnedComponent<MetaObject> {
public:
    void InternalUpdate() { OnUpdate(); }

protected:
    void Disposing() override {}

    // Called once a tick, before the node itself is updated.
    virtual void OnUpdate() {}
};

// A component for nodes of the class T. Adding it to another node raises an Exception.
template <class T>
class MetaObjectComponentOf : public MetaObjectComponent {
public:
    T* Owner() const noexcept { return static_cast<T*>(MetaObjectComponent::Owner()); }

    void InternalAdded(MetaObject& owner) override;
};

// A node of a tree that a MetaStage ticks, on one thread. A node begins without a parent, and has to leave
// its parent before another one accepts it. Derived classes override the hooks; other code listens to the
// events, which are raised after the hooks.
class MetaObject : public Disposable, public ListenerOwner {
public:
    using UpdateEvent = Event<MetaObject&, std::int32_t /*intervalMS*/>;
    using ComponentList = Components::OwnedComponents<MetaObject, MetaObjectComponent>;

    Text Name;
    Value Tag;

    // Parent is null at the top of a tree. Root is null if the top is no MetaStage.
    MetaObjectContainer* Parent() const noexcept { return parent_; }
    MetaStage* Root() const noexcept;
    // The pool of the stage, for lists that last for a step. Null without a stage.
    AbstractCollectionPool* ObjectPool() const noexcept;
    // Does nothing if the node has no parent.
    void RemoveFromParent(bool dispose);

    // A node has at most one component of each class. Disposing of the node does not dispose of its
    // components.
    ComponentList& Components();

    UpdateEvent Update;     // before the children
    UpdateEvent EndUpdate;  // after the children
    // Errors of this node. Without a listener they are logged.
    Event<MetaObject&, const std::exception_ptr&> Error;

    // The name of the node or, if it has none, of its class.
    std::string ToString() const;

protected:
    MetaObject() = default;
    void Disposing() override { OnDisposingEvents(); }

    // Parent() returns `parent` in both functions.
    virtual void OnAdded(MetaObjectContainer& /*parent*/) {}
    virtual void OnRemoved(MetaObjectContainer& /*parent*/) {}
    virtual void OnUpdate(std::int32_t /*intervalMS*/) {}
    virtual void OnUpdateChilds(std::int32_t /*intervalMS*/) {}
    // Called after the children were updated.
    virtual void OnEndUpdate(std::int32_t /*intervalMS*/) {}
    // Removes all listeners. Overrides must call the function of their base.
    virtual void OnDisposingEvents();

    void InternalUpdate(std::int32_t intervalMS);
    void InvokeError(const std::exception_ptr& error);

private:
    friend MetaObjectContainer;

    MetaObjectContainer* parent_ = nullptr;
    std::unique_ptr<ComponentList> components_;  // made when Components() is first called
};

// A node with children, in the order in which they were added. MetaObjectList, MetaObjectMap and MetaStage
// have the functions that add them. A walk visits the children that are there when it begins, even if some
// join or leave during it.
class MetaObjectContainer : public MetaObject,
                            protected Components::ChildList<MetaObjectContainer, MetaObject> {
public:
    ~MetaObjectContainer() override;

    Event<MetaObjectContainer&, const Ref<MetaObject>&> OnAddChild;
    Event<MetaObjectContainer&, const Ref<MetaObject>&> OnRemoveChild;

    using ChildList::NumChildren;
    // False if the object is no child of this node. While a child is removed and disposed of, it still knows
    // its parent.
    using ChildList::RemoveChild;

    // Whether `child` is this node, or anywhere below it.
    bool ContainsChild(const MetaObject& child) const;

    // Calls `visitor` for all children of the class V. With `recursion` also for all nodes below them: first
    // all children, then those below the first child, and so on.
    template <class V = MetaObject, class Visitor>
    void ForEachChildren(Visitor&& visitor, bool recursion = false) const {
        FindChild<V>(
            [&](const Ref<V>& child) {
                visitor(child);
                return false;
            },
            recursion);
    }
    // The first node in the same order for which `predicate` is true. Null if there is none.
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
    // Also disposes of all children.
    void Disposing() override;

    virtual void OnChildAdded(const Ref<MetaObject>& /*child*/) {}
    virtual void OnChildRemoved(const Ref<MetaObject>& /*child*/) {}
    // Called first when a child leaves. A class that keeps its children in more than the list removes the
    // child from there.
    virtual void Forget(const MetaObject& /*child*/) {}

    void OnUpdateChilds(std::int32_t intervalMS) override;
    void OnDisposingEvents() override;

    // False if the child already has a parent. Raises an Exception if the child is this node or one above it.
    bool MayJoin(const MetaObject& child) const;
    // Call MayJoin first.
    void Enter(const Ref<MetaObject>& child, int index);
    // Call Forget first.
    void Part(const Ref<MetaObject>& child, bool dispose);

private:
    friend ChildList;

    bool Join(const Ref<MetaObject>& child, int index);
    void Leave(const Ref<MetaObject>& child, bool dispose);
};

// A node whose children can change their order; see ChildList.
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
