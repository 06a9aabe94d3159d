#pragma once

#include <functional>
#include <vector>

#include "platform/lockstep/entities/EntityRef.h"
#include "platform/lockstep/systems/SystemBase.h"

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

struct ComponentListener {
    const SystemBase* System;
    std::function<void(FrameBase&, EntityRef, void* component)> Call;
};
using ComponentListeners = std::vector<ComponentListener>;

template <class T>
ComponentListeners FindAddedListeners(const SystemList& systems) {
    ComponentListeners found;
    for (const auto& system : systems)
        if (auto* const listener = dynamic_cast<ISignalOnComponentAdded<T>*>(system.get()))
            found.push_back({system.get(), [listener](FrameBase& frame, EntityRef entity, void* component) {
                                 listener->OnAdded(frame, entity, static_cast<T*>(component));
                             }});
    return found;
}
template <class T>
ComponentListeners FindRemovedListeners(const SystemList& systems) {
    ComponentListeners found;
    for (const auto& system : systems)
        if (auto* const listener = dynamic_cast<ISignalOnComponentRemoved<T>*>(system.get()))
            found.push_back({system.get(), [listener](FrameBase& frame, EntityRef entity, void* component) {
                                 listener->OnRemoved(frame, entity, static_cast<T*>(component));
                             }});
    return found;
}

}  // namespace Lockstep
