#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "simulation/model/records/FramePrinter.h"

// What the tables of components need for each component.
namespace Simulation {

template <class T>
void OnRemoved(Lockstep::FrameBase& frame, Lockstep::EntityRef, T* component) {
    component->ClearPointers(frame.Heap());
}

// Registers a component under this id. Smaller ids that are still free are reserved for later parts of the
// simulation.
template <class T>
void AddComponent(Lockstep::ComponentRegistry& registry, int id,
                  Lockstep::ComponentFlags flags = Lockstep::ComponentFlags::None) {
    while (registry.Count() < id) registry.Reserve();
    if constexpr (requires(T component, Lockstep::FrameHeap & heap) { component.ClearPointers(heap); })
        registry.Add<T>(&T::Serialize, nullptr, &OnRemoved<T>, flags);
    else
        registry.Add<T>(&T::Serialize, nullptr, nullptr, flags);
}

template <class T>
void PrintComponents(const Lockstep::FrameBase& frame, std::string_view name, FramePrinter& printer) {
    if (frame.Count<T>() == 0) return;
    printer.ScopeBegin(name);
    for (const auto [entity, component] : frame.Walk<T>()) {
        // Each component stands below the name of its entity.
        printer.Print(entity.ToString(), *component);
    }
    printer.ScopeEnd();
}

}  // namespace Simulation
