/*
 * Keeps a list of all components and one for each type asked for so far, which Add and Remove keep
 * up to date.
 */
#include "platform/engine/scene/ComponentIndex.h"

#include <algorithm>

namespace Engine {

void ComponentIndex::Add(Component& component) {
    all_.push_back(&component);
    for (auto& [type, entry] : types_) {
        if (entry.matches(component)) entry.components.push_back(&component);
    }
}

void ComponentIndex::Remove(Component& component) noexcept {
    for (auto& [type, entry] : types_) {
        if (!entry.matches(component)) continue;
        // Searched from the end, since the newest components are usually removed first.
        const auto found = std::find(entry.components.rbegin(), entry.components.rend(), &component);
        // base() points one past the element found: for index 2 it gives 3, hence the step back.
        entry.components.erase(found.base() - 1);
    }
}

void ComponentIndex::CloseGaps() noexcept {
    std::erase_if(all_, [](const Component* component) { return !component->Exists(); });
}

const std::vector<Component*>& ComponentIndex::ComponentsOf(std::type_index type, Test matches) {
    const auto [place, isNew] = types_.try_emplace(type, Type{matches, {}});
    std::vector<Component*>& components = place->second.components;
    if (isNew) {
        // Components that have ended may still be in all_. Their Remove is over, so nothing would
        // take them out of the new list again.
        std::copy_if(all_.begin(), all_.end(), std::back_inserter(components),
                     [&](Component* component) { return component->Exists() && matches(*component); });
    }
    return components;
}

}  // namespace Engine
