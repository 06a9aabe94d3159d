#pragma once

#include <string>
#include <string_view>

#include "platform/engine/RoutineOwner.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class Collider;
class Fields;
class GameObject;

// How long a trigger and another collider have been in each other.
enum class Touch { Begins, Stays, Ends };

// What an object does. Derive from it, take over its constructor, and let GameObject::AddComponent make it:
//
//     class Lamp : public Engine::Component {
//         using Component::Component;
//         void OnUpdate() override;
//     };
//
// One that can be copied, or come from a file, also tells its fields, and its library lists it
// (ComponentKinds.h).
//
// What one of the calls below throws goes to the error handler of the main thread.
class Component : public HandleTarget {
public:
    explicit Component(GameObject& object);
    virtual ~Component() = default;

    GameObject& Object() const noexcept { return object_; }

    // Its own switch, which is on at first.
    bool IsEnabled() const noexcept { return isEnabled_; }
    void SetEnabled(bool enabled);
    // Whether it works: it is enabled, and its object active in its scene.
    bool IsOn() const noexcept { return isOn_; }

    // Its step routines. They end with the component, or when the object is switched off.
    RoutineOwner& Routines() noexcept { return routines_; }

    // Tells all fields that copies and files keep, always in the same order (Fields.h).
    virtual void Describe(Fields& fields);

protected:
    // Has OnAnimate called once more before anything is drawn, also when that of this frame is over.
    void AnimateBeforeDrawing();

private:
    friend class Bodies;
    friend class GameObject;
    friend class ObjectCopier;
    friend class Scenes;

    // Before AddComponent returns; of a copy, after all of its fields have been set.
    virtual void OnCreated() {}
    // Each time that it begins and ends to be on.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    // Once, before the first update.
    virtual void OnStart() {}
    // In every frame while it is on, from the frame after its creation on: first all updates, then all
    // animations, then what triggers tell, then all late updates. New ones are animated before they are drawn
    // for the first time.
    virtual void OnUpdate() {}
    virtual void OnAnimate() {}
    virtual void OnLateUpdate() {}
    // Once a frame for each collider that is in a trigger of its object (Collider.h).
    virtual void OnTouch(Touch, Collider&) {}
    // In the moment in which the object is destroyed. For everyone else the component is gone already, and
    // its routines have ended.
    virtual void OnDestroyed() {}
    // Scenes::Send has a text for the method of that name. False when there is no such method here.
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
