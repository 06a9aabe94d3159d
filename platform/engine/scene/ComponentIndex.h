#pragma once

#include <typeindex>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "platform/engine/scene/Component.h"

namespace Engine {

// All components, in the order of their creation and by type. The first question for a type looks at all of
// them. After that, each new component is tested for the type, and an answer costs no more than a look-up.
class ComponentIndex {
public:
    void Add(Component& component);
    void Remove(Component& component) noexcept;

    // Removed components stay in the list until CloseGaps is called, so that code can walk through it while
    // components come and go. Check Exists().
    const std::vector<Component*>& All() const noexcept { return all_; }
    void CloseGaps() noexcept;

    template <class T>
    const std::vector<Component*>& AllOf() {
        return ComponentsOf(typeid(T),
                            [](Component& component) { return dynamic_cast<T*>(&component) != nullptr; });
    }
    // The oldest component that is a T; null when there is none.
    template <class T>
    T* First() {
        const std::vector<Component*>& found = AllOf<T>();
        return found.empty() ? nullptr : static_cast<T*>(found.front());
    }

private:
    using Test = bool (*)(Component&);
    struct Type {
        Test matches;
        std::vector<Component*> components;
    };

    const std::vector<Component*>& ComponentsOf(std::type_index type, Test matches);

    std::vector<Component*> all_;
    std::unordered_map<std::type_index, Type> types_;
};

}  // namespace Engine
