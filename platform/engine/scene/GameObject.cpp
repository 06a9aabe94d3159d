/*
 * Keeps a tree of objects and tells their components when they begin, switch on or off, and end.
 * Activity flows downwards: each object combines its own switch with the stored state of its
 * parent, or of its scene at the top. Components take part only once Begin has run for them, which
 * needs an awake scene.
 */
#include "platform/engine/scene/GameObject.h"

#include <algorithm>
#include <stdexcept>

#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/Scene.h"
#include "platform/engine/scene/Scenes.h"

namespace Engine {

// During all calls in this file, components and children can be added, but none is freed before the end of
// the frame.

GameObject::GameObject(Scenes& home, Scene& scene, std::string name, GameObject* parent)
    : home_(home),
      scene_(&scene),
      name_(std::move(name)),
      transform_(*this, parent),
      studio_(parent ? parent->studio_ : 0),
      isActiveInScene_(parent ? parent->isActiveInScene_ : scene.isAwake_) {
    transform_.Siblings().push_back(this);
}

void GameObject::SetActive(bool active) {
    if (!Exists()) return;
    isActive_ = active;
    UpdateActivity();
}

void GameObject::SetLayer(int layer) {
    if (layer < 0 || layer >= Layers::Count)
        throw std::out_of_range("There is no layer " + std::to_string(layer));
    layer_ = layer;
}

void GameObject::SetStudio(int studio) noexcept {
    Visit(Search::Everything, [&](GameObject& object) { object.studio_ = studio; });
}

void GameObject::UpdateActivity() {
    const GameObject* const parent = transform_.parent_;
    const bool isActive = Exists() && isActive_ && (parent ? parent->isActiveInScene_ : scene_->isAwake_);
    // Without a change here, nothing below can change either: under a child that is itself
    // switched off, the walk stops.
    if (isActive == isActiveInScene_) return;
    isActiveInScene_ = isActive;
    // Counted by index, because the calls may add components or children, which would invalidate
    // iterators.
    for (std::size_t i = 0; i < components_.size(); ++i) components_[i]->UpdateState();
    for (std::size_t i = 0; i < transform_.children_.size(); ++i) transform_.children_[i]->UpdateActivity();
}

void GameObject::KeepAcrossScenes() {
    isKept_ = true;
    // In other cases only the flag is set, and MoveBelow heeds it if the object loses its parent
    // later.
    if (Exists() && !transform_.parent_ && scene_->isAwake_ && scene_ != &home_.main_) MoveBelow(nullptr);
}

// Only changes the place in the tree. The caller then calls UpdateActivity, which tells the components.
void GameObject::MoveBelow(GameObject* parent) {
    std::vector<GameObject*>& siblings = transform_.Siblings();
    // Must happen before parent_ and scene_ change, while Siblings still gives the old list.
    siblings.erase(std::ranges::find(siblings, this));
    transform_.parent_ = parent;
    // Without a parent, the object moves to the active scene, or to the main scene, which never ends, if it
    // is kept.
    Scene& scene = parent              ? *parent->scene_
                   : !scene_->isAwake_ ? *scene_
                   : isKept_           ? home_.main_
                                       : *home_.active_;
    Visit(Search::Everything, [&](GameObject& object) { object.scene_ = &scene; });
    if (parent && parent->studio_ != studio_) SetStudio(parent->studio_);
    transform_.Siblings().push_back(this);
}

void GameObject::Destroy() {
    if (!Exists()) return;
    std::vector<GameObject*>& siblings = transform_.Siblings();
    siblings.erase(std::ranges::find(siblings, this));
    std::vector<GameObject*> all;
    Visit(Search::Everything, [&](GameObject& object) { all.push_back(&object); });
    // The whole tree ends before the first callback, so no component sees a half-destroyed tree.
    for (GameObject* const object : all) {
        object->EndExistence();
        object->isActiveInScene_ = false;
        for (const auto& component : object->components_) {
            component->EndExistence();
            // Only Begin enters components in the index, so others are not there to remove.
            if (component->hasBegun_) home_.components_.Remove(*component);
        }
    }
    home_.hasDestroyed_ = true;
    for (GameObject* const object : all)
        for (const auto& component : object->components_) {
            // Since the component no longer exists, this switches it off, and OnDisabled comes
            // before OnDestroyed.
            component->UpdateState();
            if (component->hasBegun_) home_.Loop().MainThread()->Call([&] { component->OnDestroyed(); });
        }
}

Component& GameObject::AddComponent(const ComponentKind& kind) {
    std::unique_ptr<Component> component = kind.Make(*this);
    Component& added = *component;
    Add(std::move(component));
    return added;
}

void GameObject::Add(std::unique_ptr<Component> component) {
    if (!Exists()) throw std::logic_error("The object has been destroyed: " + name_);
    Component& added = *component;
    // Stored before Begin, so that OnCreated can already find the component through its object.
    components_.push_back(std::move(component));
    Begin(added);
}

void GameObject::Begin(Component& component) {
    // In a copied object, an earlier component may have destroyed the object already.
    if (!scene_->isAwake_ || !component.Exists()) return;
    // Set first, since UpdateState does nothing without it. If OnCreated destroys the object, the
    // last call finds the component gone and does not enable it.
    component.hasBegun_ = true;
    home_.components_.Add(component);
    home_.Loop().MainThread()->Call([&] { component.OnCreated(); });
    component.UpdateState();
}

}  // namespace Engine
