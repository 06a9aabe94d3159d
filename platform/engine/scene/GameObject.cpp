#include "platform/engine/scene/GameObject.h"

#include <stdexcept>

#include "platform/engine/scene/Scenes.h"

namespace Engine {

// Components can come meanwhile, but none goes before the end of the frame.

void GameObject::SetActive(bool active) {
    if (!Exists()) return;
    isActive_ = active;
    // Asked each time, since a routine that ends here may switch the object again.
    for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->routines_.SetActive(isActive_);
}

void GameObject::Destroy() {
    if (!Exists()) return;
    EndExistence();
    for (const auto& component : components_) {
        component->EndExistence();
        home_.components_.Remove(*component);
    }
    home_.hasDestroyed_ = true;
    for (const auto& component : components_) {
        component->routines_.SetActive(false);
        home_.Loop().MainThread()->Call([&] { component->OnDestroyed(); });
    }
}

void GameObject::Add(std::unique_ptr<Component> component) {
    if (!Exists()) throw std::logic_error("The object has been destroyed: " + name_);
    Component& added = *component;
    components_.push_back(std::move(component));
    home_.components_.Add(added);
    home_.Loop().MainThread()->Call([&] { added.OnCreated(); });
}

}  // namespace Engine
