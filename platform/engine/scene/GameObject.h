#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Handle.h"

namespace Engine {

class Scenes;

// Something in a scene: a name and components. Scenes::Create makes it. Main thread only.
class GameObject final : public HandleTarget {
public:
    const std::string& Name() const noexcept { return name_; }
    Scenes& Home() const noexcept { return home_; }

    // Switched off, it gets no updates and its step routines end. It is on at first.
    bool IsActive() const noexcept { return isActive_; }
    void SetActive(bool active);

    // From now on the object stays when another scene replaces its own.
    void KeepAcrossScenes() noexcept { isKept_ = true; }

    // From now on the object is gone for every question. Its memory stays until the end of the frame, so a
    // component may destroy its own object.
    void Destroy();

    // Makes a T out of this object and the arguments.
    template <class T, class... Arguments>
    Handle<T> AddComponent(Arguments&&... arguments) {
        auto component = std::make_unique<T>(*this, std::forward<Arguments>(arguments)...);
        const Handle<T> handle(*component);
        Add(std::move(component));
        return handle;
    }

    // The first one that is a T; null when there is none.
    template <class T>
    Handle<T> GetComponent() const {
        for (const auto& component : components_) {
            T* const found = dynamic_cast<T*>(component.get());
            if (found != nullptr) return *found;
        }
        return nullptr;
    }

private:
    friend class Scenes;

    GameObject(Scenes& home, std::string name) : home_(home), name_(std::move(name)) {}

    void Add(std::unique_ptr<Component> component);

    Scenes& home_;
    const std::string name_;
    bool isActive_ = true;
    bool isKept_ = false;
    std::vector<std::unique_ptr<Component>> components_;
};

}  // namespace Engine
