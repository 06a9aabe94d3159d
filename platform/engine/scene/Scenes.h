#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/physics/Bodies.h"
#include "platform/engine/scene/ComponentIndex.h"
#include "platform/engine/scene/ComponentKinds.h"
#include "platform/engine/scene/GameObject.h"
#include "platform/engine/scene/ObjectCopier.h"
#include "platform/engine/scene/Scene.h"
#include "platform/engine/scene/SceneLoad.h"

namespace Engine {

class Log;

// All objects of the game, and the scenes that they belong to. There is one main scene, which Load replaces,
// and others can be added to it. Main thread only, except Send.
class Scenes {
public:
    Scenes(FrameLoop& loop, Log& log);
    ~Scenes() { DestroyAll(); }
    Scenes(const Scenes&) = delete;
    Scenes& operator=(const Scenes&) = delete;

    // Makes an object in the active scene. Several objects may have the same name.
    Handle<GameObject> Create(std::string name) { return Make(*active_, std::move(name), nullptr); }
    Handle<GameObject> Create(std::string name, GameObject& parent);
    // The oldest object with this name, active or not; null when there is none.
    Handle<GameObject> Find(std::string_view name) const;

    // The oldest component that is a T, on an active object or not; null when there is none. Fast enough to
    // be called on every use.
    template <class T>
    Handle<T> FindComponent() {
        T* const found = components_.First<T>();
        return found != nullptr ? Handle<T>(*found) : nullptr;
    }
    // All components that are a T, in the order of their creation. Valid until a component is added or
    // removed.
    template <class T>
    const std::vector<Component*>& FindComponents() {
        return components_.AllOf<T>();
    }

    // Copies the object and all below it, below `parent` or at the root of the active scene. The copy is
    // named "X(Clone)". References into the tree lead into the copy, and animations begin again. Components
    // that no kind lists are left out.
    Handle<GameObject> Copy(const GameObject& original, GameObject* parent = nullptr,
                            Stays stays = Stays::PlaceInWorld);
    // Copies all children of the object to the root of the active scene, with their own names. References
    // from one child to another lead to the copies.
    void CopyChildren(const GameObject& original);
    // Makes the root of a template, which is never active itself: it is only copied. Components are added as
    // usual.
    Handle<GameObject> CreateTemplate(std::string name) { return Make(templates_, std::move(name), nullptr); }

    // The classes of components that can be copied and loaded.
    ComponentKinds& Kinds() noexcept { return kinds_; }

    // Runs OnAnimate of components that have not been animated yet. Cameras do this before they draw.
    void AnimateNew();

    // Destroys all objects, the newest first. After that, no object can be made.
    void DestroyAll();

    // ---- Scenes

    // Registers the scene with this number. `build` makes its objects.
    void Register(int buildIndex, std::function<void(Scenes&)> build);
    // Registers a scene by its name, until the returned object is destroyed. If several have the same name,
    // the newest counts.
    [[nodiscard]] std::shared_ptr<const void> Register(std::string name, std::function<void(Scenes&)> build);

    // At the beginning of the next frame, destroys all objects that are not kept across scenes, ends all
    // added scenes, and builds the new main scene; the operation is done then. Throws std::out_of_range when
    // no such scene is registered.
    std::shared_ptr<SceneLoad> Load(int buildIndex);
    std::shared_ptr<SceneLoad> Load(std::string_view name);
    // At the beginning of the next frame, builds a scene beside the existing ones. The same scene can be
    // added several times. Throws like Load.
    std::shared_ptr<SceneLoad> Add(std::string_view name);
    // At the beginning of the next frame, destroys the oldest added scene of this name with all its objects.
    // So a scene can be added again before the old one is removed. Throws std::out_of_range when there is
    // none.
    std::shared_ptr<AsyncOperation> Remove(std::string_view name);
    // The same for the scene that a call of Add has built or will build.
    std::shared_ptr<AsyncOperation> Remove(std::shared_ptr<const SceneLoad> added);

    // The newest added scene of this name; null when there is none. The main scene has no name.
    Handle<Scene> FindScene(std::string_view name) const;
    // The scene that gets new objects. It is the main scene at first, and again when the active one ends.
    Handle<Scene> Active() const noexcept { return *active_; }
    void SetActive(Scene& scene);

    // At the beginning of the next frame, passes `text` to a method of the first object with this name
    // (Component::OnText). An unknown object or method is an error in the log. From any thread.
    void Send(std::string object, std::string method, std::string text);

    FrameLoop& Loop() const noexcept { return loop_; }

private:
    friend class Collider;
    friend class Component;
    friend class GameObject;
    friend class ObjectCopier;
    using Builder = std::function<void(Scenes&)>;
    struct NamedBuilder {
        std::string Name;
        Builder Build;
    };

    GameObject& Make(Scene& scene, std::string name, GameObject* parent);
    std::shared_ptr<const NamedBuilder> FindBuilder(std::string_view name) const;
    std::shared_ptr<SceneLoad> Later(std::function<Handle<Scene>()> work);
    void Update();
    void LateUpdate();
    // Calls `call` for all components that are on. Components that are added meanwhile are left out.
    template <class Call>
    void ForEach(const Call& call);
    Scene& Replace(const Builder& build);
    Scene& BuildAdded(const std::string& name, const Builder& build);
    void End(Scene& scene);
    void Deliver(const std::string& object, const std::string& method, const std::string& text);
    void FreeDestroyed();

    FrameLoop& loop_;
    Log& log_;
    ComponentKinds kinds_;
    std::map<int, Builder> builders_;
    std::vector<std::weak_ptr<const NamedBuilder>> namedBuilders_;
    Scene main_{""};
    Scene templates_{"", false};
    std::vector<std::unique_ptr<Scene>> added_;
    std::vector<std::unique_ptr<Scene>> ended_;  // kept until their objects are freed
    Scene* active_ = &main_;
    std::vector<std::unique_ptr<GameObject>> objects_;  // in the order of creation
    ComponentIndex components_;
    ObjectCopier copier_;
    Bodies bodies_{*this};
    bool hasDestroyed_ = false;
    bool hasNew_ = false;  // some components may not have been animated yet
    bool isEnding_ = false;
    const Varnis::Subscription update_;
    const Varnis::Subscription lateUpdate_;
    const Varnis::Subscription draw_;
    const Varnis::Subscription endOfFrame_;
};

}  // namespace Engine
