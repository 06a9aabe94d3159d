/*
 * Keeps the table of kinds free of double names and types, and searches it from the front.
 */
#include "platform/engine/scene/ComponentKinds.h"

#include <algorithm>
#include <stdexcept>
#include <string>

namespace Engine {

void ComponentKinds::Add(std::span<const ComponentKind> kinds) {
    for (const ComponentKind& kind : kinds) {
        const bool isKnown = std::ranges::any_of(kinds_, [&](const ComponentKind& other) {
            return other.Name == kind.Name || other.Type == kind.Type;
        });
        if (isKnown) throw std::logic_error("There is already a component " + std::string(kind.Name));
        // Kinds before a clash stay in the table: if the third throws, the first two are known.
        kinds_.push_back(kind);
    }
}

const ComponentKind* ComponentKinds::Find(std::string_view name) const noexcept {
    const auto found = std::ranges::find(kinds_, name, &ComponentKind::Name);
    return found != kinds_.end() ? &*found : nullptr;
}

const ComponentKind* ComponentKinds::KindOf(const Component& component) const noexcept {
    // typeid gives the object's exact class, so an unlisted class derived from a listed one yields
    // null.
    const auto found = std::ranges::find(kinds_, std::type_index(typeid(component)), &ComponentKind::Type);
    return found != kinds_.end() ? &*found : nullptr;
}

}  // namespace Engine
