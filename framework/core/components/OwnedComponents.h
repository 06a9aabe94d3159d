#pragma once

#include "framework/core/components/ComponentCollection.h"

namespace Varnis::Components {

// A component that knows to whom it belongs. It belongs to one owner at a time, and is added and removed by
// the owner's OwnedComponents. Owners have a ToString for error texts.
template <class OwnerClass, class Base = IComponent>
class OwnedComponent : public Base {
public:
    // Null while the component has no owner.
    OwnerClass* Owner() const noexcept { return owner_; }
    // Components with a lower priority come first.
    int Priority() const noexcept { return priority_; }

    virtual void InternalAdded(OwnerClass& owner) {
        if (owner_ != nullptr) throw Exception("Component already added : " + OwnerText());
        owner_ = &owner;
        try {
            OnAdded();
        } catch (...) {
            owner_ = nullptr;
            throw;
        }
    }
    virtual void InternalRemoved(OwnerClass& owner) {
        if (&owner != owner_) throw Exception("Component not object owner : " + OwnerText());
        // The component is free in any case: with an error, too, it may outlive the owner.
        const struct Freed {
            OwnedComponent& Component;
            ~Freed() { Component.owner_ = nullptr; }
        } freed{*this};
        OnRemoved();
    }

protected:
    // A change counts from the next time that the owner gets a component.
    void SetPriority(int value) noexcept { priority_ = value; }

    virtual void OnAdded() {}
    // Called while Owner() is still set.
    virtual void OnRemoved() {}

private:
    template <class, class>
    friend class OwnedComponents;

    std::string OwnerText() const { return owner_ != nullptr ? owner_->ToString() : std::string(); }

    OwnerClass* owner_ = nullptr;
    int priority_ = 0;
};

// The components of an owner, in the order of their priorities. A component may outlive the owner; then it
// has none.
//
//     class Node { OwnedComponents<Node, NodeComponent> components_{*this}; };
template <class OwnerClass, class Component>
class OwnedComponents : public ComponentCollection<Component> {
public:
    explicit OwnedComponents(OwnerClass& owner)
        : ComponentCollection<Component>([](const Component& a, const Component& b) {
              return (a.Priority() > b.Priority()) - (a.Priority() < b.Priority());
          }),
          owner_(owner) {}
    ~OwnedComponents() override {
        this->ForEach([](const Ref<Component>& component) { component->owner_ = nullptr; });
    }

protected:
    void Join(const Ref<Component>& component) override {
        component->InternalAdded(owner_);
        try {
            ComponentCollection<Component>::Join(component);
        } catch (...) {
            Leave(component);
            throw;
        }
    }
    void Leave(const Ref<Component>& component) override { component->InternalRemoved(owner_); }

private:
    OwnerClass& owner_;
};

}  // namespace Varnis::Components
