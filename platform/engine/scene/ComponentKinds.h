#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <typeindex>

#include "platform/engine/Kinds.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// A class of components that can be copied and loaded from files.
struct ComponentKind {
    std::string_view Name;
    std::type_index Type;
    std::unique_ptr<Component> (*Make)(GameObject& object);

    template <class T>
    static ComponentKind Of(std::string_view name) {
        return {name, typeid(T),
                [](GameObject& object) -> std::unique_ptr<Component> { return std::make_unique<T>(object); }};
    }
};

// The table of all such classes. Each library lists its own, and the program adds the list once:
//
//     Application::Current().Scenes().Kinds().Add(EngineComponents());
using ComponentKinds = Kinds<ComponentKind, Component>;

// The classes of this library; each Scenes object knows them from the beginning.
std::span<const ComponentKind> EngineComponents();

}  // namespace Engine
