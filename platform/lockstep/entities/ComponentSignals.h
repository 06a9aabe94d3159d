#pragma once

#include <vector>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/systems/Signals.h"

namespace Lockstep {

// Systems implement these to hear of components of type T. OnAdded is called when all components that came
// with the entity are in place. A removed component can still be read until the tick ends.
template <class T>
class ISignalOnComponentAdded {
public:
    virtual ~ISignalOnComponentAdded() = default;
    virtual void OnAdded(FrameBase& frame, EntityRef entity, T* component) = 0;
};
template <class T>
class ISignalOnComponentRemoved {
public:
    virtual ~ISignalOnComponentRemoved() = default;
    virtual void OnRemoved(FrameBase& frame, EntityRef entity, T* component) = 0;
};

// One of the two signals above, for components of a certain type. False when no system listens.
struct ComponentSignal {
    std::vector<SignalListener> Listeners;
    void (*Call)(void* listener, FrameBase& frame, EntityRef entity, void* component) = nullptr;

    explicit operator bool() const noexcept { return !Listeners.empty(); }
    void Raise(FrameBase& frame, EntityRef entity, void* component) const;
};

template <class T>
ComponentSignal MakeAddedSignal(const SystemList& systems) {
    using Signal = ISignalOnComponentAdded<T>;
    return {FindListeners<Signal>(systems),
            [](void* listener, FrameBase& frame, EntityRef entity, void* component) {
                static_cast<Signal*>(listener)->OnAdded(frame, entity, static_cast<T*>(component));
            }};
}
template <class T>
ComponentSignal MakeRemovedSignal(const SystemList& systems) {
    using Signal = ISignalOnComponentRemoved<T>;
    return {FindListeners<Signal>(systems),
            [](void* listener, FrameBase& frame, EntityRef entity, void* component) {
                static_cast<Signal*>(listener)->OnRemoved(frame, entity, static_cast<T*>(component));
            }};
}

}  // namespace Lockstep
