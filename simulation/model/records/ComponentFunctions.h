#pragma once

#include "platform/lockstep/frame/FrameBase.h"
#include "simulation/model/records/FramePrinter.h"

// What the tables of components do for each of them.
namespace Simulation {

// Keeps the ids before `id` for parts of the simulation that are still to come.
inline void ReserveUpTo(Lockstep::ComponentRegistry& registry, int id) {
    while (registry.Count() < id) registry.Reserve();
}

// Copies may still hold the lists, so they are not freed.
template <class T>
void OnRemoved(Lockstep::FrameBase&, Lockstep::EntityRef, T* component) {
    component->ClearPointers();
}

template <class T>
void PrintComponents(const Lockstep::FrameBase& frame, std::string_view name, FramePrinter& printer) {
    if (frame.Count<T>() == 0) return;
    printer.ScopeBegin(name);
    for (const auto [entity, component] : frame.Walk<T>()) {
        // Each below the name of its entity.
        printer.Print(std::to_string(entity.Index) + '.' + std::to_string(entity.Version), *component);
    }
    printer.ScopeEnd();
}

}  // namespace Simulation
