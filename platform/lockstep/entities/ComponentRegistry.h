#pragma once

#include <functional>
#include <stdexcept>
#include <vector>

#include "platform/lockstep/entities/ComponentSignals.h"
#include "platform/lockstep/memory/FrameHeap.h"

namespace Lockstep {

class FrameSerializer;

enum class ComponentFlags : std::uint32_t {
    None = 0,
    Singleton = 1,  // a frame holds at most one
};

struct ComponentType {
    int Size = 0;  // 0 for a reserved id without a type
    ComponentFlags Flags = ComponentFlags::None;
    std::function<void(void* component, FrameSerializer&)> Serialize;
    std::function<void(FrameBase&, EntityRef, void* component)> Added;
    std::function<void(FrameBase&, EntityRef, void* component)> Removed;
    // Make the signals for the systems that listen for components of this type.
    ComponentSignal (*AddedSignal)(const SystemList&) = nullptr;
    ComponentSignal (*RemovedSignal)(const SystemList&) = nullptr;
};

// All types of components. Their ids are the same on all machines, since they follow from the order in which
// the types are added: first those of this layer, then those of the game.
class ComponentRegistry {
public:
    static constexpr int MaxCount = 128;

    // Adds the types of this layer and then runs `addGameTypes`, once in a process. Calls from other threads
    // wait until that is done; later calls do nothing.
    static void Setup(const std::function<void(ComponentRegistry&)>& addGameTypes);
    static const ComponentRegistry& Get();

    // Returns the type's id, the next free one. `added` is called right before the signal for a new
    // component. `removed` is called at the end of the tick, before the component's memory is freed: it frees
    // the lists in the component.
    template <FrameRecord T>
    int Add(void (*serialize)(T*, FrameSerializer&), void (*added)(FrameBase&, EntityRef, T*),
            void (*removed)(FrameBase&, EntityRef, T*), ComponentFlags flags = ComponentFlags::None) {
        static_assert(sizeof(T) < 65536);
        if (IdOf<T>() != 0) throw std::invalid_argument("this type of component is there already");
        ComponentType type;
        type.Size = sizeof(T);
        type.Flags = flags;
        if (serialize)
            type.Serialize = [serialize](void* component, FrameSerializer& serializer) {
                serialize(static_cast<T*>(component), serializer);
            };
        if (added)
            type.Added = [added](FrameBase& frame, EntityRef entity, void* component) {
                added(frame, entity, static_cast<T*>(component));
            };
        if (removed)
            type.Removed = [removed](FrameBase& frame, EntityRef entity, void* component) {
                removed(frame, entity, static_cast<T*>(component));
            };
        type.AddedSignal = &MakeAddedSignal<T>;
        type.RemovedSignal = &MakeRemovedSignal<T>;
        return id<T> = Append(std::move(type));
    }
    // Takes the next id without a type, for a part of this layer that does not exist yet.
    int Reserve() { return Append({}); }

    // 0 for a type that was never added.
    template <class T>
    static int IdOf() noexcept {
        return id<T>;
    }
    // One more than the last id; 0 is no type.
    int Count() const noexcept { return static_cast<int>(types_.size()); }
    const ComponentType& operator[](int id) const { return types_.at(id); }

private:
    template <class T>
    static inline int id = 0;

    ComponentRegistry() : types_(1) {}
    static ComponentRegistry& Shared();
    int Append(ComponentType type);

    std::vector<ComponentType> types_;
};

}  // namespace Lockstep
