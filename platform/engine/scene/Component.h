#pragma once

#include <string>
#include <string_view>

#include "platform/engine/RoutineOwner.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class GameObject;

// What an object does. Derive from it, take over its constructor, and let GameObject::AddComponent make it:
//
//     class Lamp : public Engine::Component {
//         using Component::Component;
//         void OnUpdate() override;
//     };
//
// What one of the calls below throws goes to the error handler of the main thread.
class Component : public HandleTarget {
public:
    explicit Component(GameObject& object);
    virtual ~Component() = default;

    GameObject& Object() const noexcept { return object_; }

    // Its step routines. They end with the component, or when the object is switched off.
    RoutineOwner& Routines() noexcept { return routines_; }

private:
    friend class GameObject;
    friend class Scenes;

    // Before AddComponent returns.
    virtual void OnCreated() {}
    // Once, before the first update.
    virtual void OnStart() {}
    // In every frame while the object is switched on, from the frame after its creation on.
    virtual void OnUpdate() {}
    // In the moment in which the object is destroyed. For everyone else the component is gone already, and
    // its routines have ended.
    virtual void OnDestroyed() {}
    // Scenes::Send has a text for the method of that name. False when there is no such method here.
    virtual bool OnText(std::string_view method, const std::string& text);

    GameObject& object_;
    RoutineOwner routines_;
    bool hasStarted_ = false;
};

}  // namespace Engine
