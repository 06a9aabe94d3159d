#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "platform/engine/scene/Component.h"
#include "platform/engine/scene/Handle.h"
#include "platform/engine/scene/Layers.h"
#include "platform/engine/scene/Transform.h"

namespace Engine {

class Scene;
class Scenes;
struct ComponentKind;

// Where a search through an object and all below it looks.
enum class Search { Active, Everything };

// Something in a scene: a name, a place and components. Scenes::Create makes it. Main thread only.
class GameObject final : public HandleTarget {
public:
    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    Scenes& Home() const noexcept { return home_; }
    // The one in which it stands.
    const Engine::Scene& HomeScene() const noexcept { return *scene_; }

    Engine::Transform& Transform() noexcept { return transform_; }
    const Engine::Transform& Transform() const noexcept { return transform_; }

    // The object's own switch, which is on at first.
    bool IsActive() const noexcept { return isActive_; }
    void SetActive(bool active);
    // Whether it and all above it are switched on. Otherwise its components rest: they get no updates, and
    // their step routines have ended.
    bool IsActiveInScene() const noexcept { return isActiveInScene_; }

    int Layer() const noexcept { return layer_; }
    // Of the object alone. Numbers outside 0 to 31 are std::out_of_range.
    void SetLayer(int layer);

    // Cameras show only what is in the same studio as they are themselves: 0, the world, or any other one.
    // Whoever comes below an object is in its studio from then on.
    int Studio() const noexcept { return studio_; }
    // With all below it.
    void SetStudio(int studio) noexcept;

    // From now on the object and all below it stay, whichever scene ends. Only for one without a parent; the
    // others go with their parent.
    void KeepAcrossScenes();

    // From now on the object and all below it are gone for every question. Their memory stays until the end
    // of the frame, so a component may destroy its own object.
    void Destroy();

    // Makes a T out of this object and the arguments.
    template <class T, class... Arguments>
    Handle<T> AddComponent(Arguments&&... arguments) {
        auto component = std::make_unique<T>(*this, std::forward<Arguments>(arguments)...);
        const Handle<T> handle(*component);
        Add(std::move(component));
        return handle;
    }

    // Makes one of a class that is known by its name.
    Component& AddComponent(const ComponentKind& kind);
    const std::vector<std::unique_ptr<Component>>& Components() const noexcept { return components_; }

    // The first one that is a T; null when there is none.
    template <class T>
    Handle<T> GetComponent() const {
        for (const auto& component : components_) {
            T* const found = dynamic_cast<T*>(component.get());
            if (found != nullptr && found->Exists()) return *found;
        }
        return nullptr;
    }

    // The first T of this object and all below it, each before its children; null when there is none.
    template <class T>
    Handle<T> FindComponent(Search search = Search::Active) const {
        if (search == Search::Active && !isActiveInScene_) return nullptr;
        if (const Handle<T> own = GetComponent<T>()) return own;
        for (const GameObject* const child : transform_.Children())
            if (const Handle<T> found = child->FindComponent<T>(search)) return found;
        return nullptr;
    }
    // All of them, in the same order.
    template <class T>
    std::vector<Handle<T>> FindComponents(Search search = Search::Active) const {
        std::vector<Handle<T>> found;
        Visit(search, [&](const GameObject& object) {
            for (const auto& component : object.components_)
                if (T* const one = dynamic_cast<T*>(component.get()); one && one->Exists())
                    found.push_back(*one);
        });
        return found;
    }

    // Calls `visit` with this object and all below it, each before its children.
    template <class Visitor>
    void Visit(Search search, const Visitor& visit) {
        if (search == Search::Active && !isActiveInScene_) return;
        visit(*this);
        for (std::size_t i = 0; i < transform_.children_.size(); ++i)
            transform_.children_[i]->Visit(search, visit);
    }
    template <class Visitor>
    void Visit(Search search, const Visitor& visit) const {
        const_cast<GameObject*>(this)->Visit(search, [&](const GameObject& object) { visit(object); });
    }

private:
    friend class Bodies;
    friend class ObjectCopier;
    friend class Scenes;
    friend class Transform;

    GameObject(Scenes& home, Scene& scene, std::string name, GameObject* parent);

    void Add(std::unique_ptr<Component> component);
    void Begin(Component& component);
    void MoveBelow(GameObject* parent);
    void UpdateActivity();

    Scenes& home_;
    Scene* scene_;
    std::string name_;
    Engine::Transform transform_;
    int layer_ = Layers::Default;
    int studio_ = 0;
    bool isActive_ = true;
    bool isActiveInScene_ = false;
    bool isKept_ = false;
    std::vector<std::unique_ptr<Component>> components_;
};

}  // namespace Engine
