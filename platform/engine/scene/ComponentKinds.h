#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <typeindex>

#include "platform/engine/Kinds.h"
#include "platform/engine/scene/Component.h"

namespace Engine {

// A class of components that copies and files can bring.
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

// All of them. Each library that has some lists them in one table, and the program adds it once:
//
//     Application::Current().Scenes().Kinds().Add(EngineComponents());
using ComponentKinds = Kinds<ComponentKind, Component>;

// Those of this library; every Scenes knows them from the beginning.
std::span<const ComponentKind> EngineComponents();

}  // namespace Engine
