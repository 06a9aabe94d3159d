#pragma once

#include <functional>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/systems/Signals.h"

namespace Lockstep {

// Systems that want to hear of components of type T implement these. A component is announced when all those
// that came with its entity are in place. One that was removed can still be read, until the tick ends.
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

// Raises one of these for a component of a certain type. Null when no system listens.
using ComponentSignal = std::function<void(FrameBase&, EntityRef, void* component)>;

template <class T, class TSignal>
ComponentSignal MakeComponentSignal(const SystemList& systems,
                                    void (TSignal::*handler)(FrameBase&, EntityRef, T*)) {
    const SignalListeners<TSignal> listeners(systems);
    if (listeners.IsEmpty()) return nullptr;
    return [listeners, handler](FrameBase& frame, EntityRef entity, void* component) {
        listeners.Raise(frame, handler, entity, static_cast<T*>(component));
    };
}

}  // namespace Lockstep
