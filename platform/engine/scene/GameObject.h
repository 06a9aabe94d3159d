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

// Whether a search through an object and all below it includes those that are switched off.
enum class Search { Active, Everything };

// An object of a scene: a name, a place and components. Made by Scenes::Create. Main thread only.
class GameObject final : public HandleTarget {
public:
    const std::string& Name() const noexcept { return name_; }
    void SetName(std::string name) { name_ = std::move(name); }
    Scenes& Home() const noexcept { return home_; }
    // The scene that the object belongs to.
    const Engine::Scene& HomeScene() const noexcept { return *scene_; }

    Engine::Transform& Transform() noexcept { return transform_; }
    const Engine::Transform& Transform() const noexcept { return transform_; }

    // The object's own switch, which is on at first.
    bool IsActive() const noexcept { return isActive_; }
    void SetActive(bool active);
    // Whether the object and all above it are switched on. Otherwise its components get no updates, and their
    // step routines have ended.
    bool IsActiveInScene() const noexcept { return isActiveInScene_; }

    int Layer() const noexcept { return layer_; }
    // Does not change the objects below. Throws std::out_of_range for numbers outside 0 to 31.
    void SetLayer(int layer);

    // Cameras show only objects of their own studio. Studio 0 is the world; others show something by itself,
    // such as a character in a window. An object gets the studio of its new parent.
    int Studio() const noexcept { return studio_; }
    // Also for all objects below.
    void SetStudio(int studio) noexcept;

    // Keeps the object and all below it when scenes are replaced. Only for objects without a parent; others
    // go with their parent.
    void KeepAcrossScenes();

    // Destroys the object and all below it: their handles are null at once. Their memory is freed at the end
    // of the frame, so a component may destroy its own object.
    void Destroy();

    // Makes a T; its constructor gets this object and the arguments.
    template <class T, class... Arguments>
    Handle<T> AddComponent(Arguments&&... arguments) {
        auto component = std::make_unique<T>(*this, std::forward<Arguments>(arguments)...);
        const Handle<T> handle(*component);
        Add(std::move(component));
        return handle;
    }

    // Makes a component of a class from the table of kinds.
    Component& AddComponent(const ComponentKind& kind);
    const std::vector<std::unique_ptr<Component>>& Components() const noexcept { return components_; }

    // The first component that is a T; null when there is none.
    template <class T>
    Handle<T> GetComponent() const {
        for (const auto& component : components_) {
            T* const found = dynamic_cast<T*>(component.get());
            if (found != nullptr && found->Exists()) return *found;
        }
        return nullptr;
    }

    // The first T of this object and all below it, where each object comes before its children; null when
    // there is none.
    template <class T>
    Handle<T> FindComponent(Search search = Search::Active) const {
        if (search == Search::Active && !isActiveInScene_) return nullptr;
        if (const Handle<T> own = GetComponent<T>()) return own;
        for (const GameObject* const child : transform_.Children())
            if (const Handle<T> found = child->FindComponent<T>(search)) return found;
        return nullptr;
    }
    // All components that are a T, of this object and all below it, in the same order.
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

    // Calls `visit` for this object and all below it, each before its children.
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
