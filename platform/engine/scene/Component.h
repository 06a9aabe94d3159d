#pragma once

#include <string>
#include <string_view>

#include "platform/engine/RoutineOwner.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class Collider;
class Fields;
class GameObject;

// Whether a collider comes into a trigger, stays in it or leaves it.
enum class Touch { Begins, Stays, Ends };

// A part of an object, which gives it a behaviour. Derive from it, inherit its constructor, and let
// GameObject::AddComponent make it:
//
//     class Lamp : public Engine::Component {
//         using Component::Component;
//         void OnUpdate() override;
//     };
//
// A component that can be copied or loaded from a file also describes its fields, and its library lists it
// (ComponentKinds.h).
//
// Exceptions in the functions below go to the error handler of the main thread.
class Component : public HandleTarget {
public:
    explicit Component(GameObject& object);
    virtual ~Component() = default;

    GameObject& Object() const noexcept { return object_; }

    // The component's own switch, which is on at first.
    bool IsEnabled() const noexcept { return isEnabled_; }
    void SetEnabled(bool enabled);
    // True when the component is enabled and its object is active in its scene.
    bool IsOn() const noexcept { return isOn_; }

    // The component's step routines. They end with the component, or when its object is switched off.
    RoutineOwner& Routines() noexcept { return routines_; }

    // Passes all fields that copies and files keep to `fields`, always in the same order (Fields.h).
    virtual void Describe(Fields& fields);

protected:
    // Makes OnAnimate run again before the next drawing, also when it has already run in this frame.
    void AnimateBeforeDrawing();

private:
    friend class Bodies;
    friend class GameObject;
    friend class ObjectCopier;
    friend class Scenes;

    // Called before AddComponent returns; for a copy, after all of its fields have been set.
    virtual void OnCreated() {}
    // Called each time that IsOn changes.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    // Called once, before the first update.
    virtual void OnStart() {}
    // Called in every frame while the component is on, from the frame after its creation on: first all
    // updates, then all animations, then OnTouch, then all late updates. New components are animated before
    // they are drawn for the first time.
    virtual void OnUpdate() {}
    virtual void OnAnimate() {}
    virtual void OnLateUpdate() {}
    // Called once a frame for each collider that touches a trigger of the object (Collider.h).
    virtual void OnTouch(Touch, Collider&) {}
    // Called when the object is destroyed. Handles of the component are null already, and its routines have
    // ended.
    virtual void OnDestroyed() {}
    // Called by Scenes::Send with a text for a method. False when the component has no such method.
    virtual bool OnText(std::string_view method, const std::string& text);

    void UpdateState();
    void Animate() {
        hasAnimated_ = true;
        OnAnimate();
    }

    GameObject& object_;
    RoutineOwner routines_;
    bool isEnabled_ = true;
    bool isOn_ = false;
    bool hasBegun_ = false;
    bool hasStarted_ = false;
    bool hasAnimated_ = false;
};

}  // namespace Engine
