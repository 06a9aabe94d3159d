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

// All objects of the game, and the scenes that they stand in. There is one main scene, which Load replaces,
// and others can be added to it. Main thread only, except Send.
class Scenes {
public:
    Scenes(FrameLoop& loop, Log& log);
    ~Scenes() { DestroyAll(); }
    Scenes(const Scenes&) = delete;
    Scenes& operator=(const Scenes&) = delete;

    // In the active scene. Several objects may have the same name.
    Handle<GameObject> Create(std::string name) { return Make(*active_, std::move(name), nullptr); }
    Handle<GameObject> Create(std::string name, GameObject& parent);
    // The oldest object of that name, switched on or off; null when there is none.
    Handle<GameObject> Find(std::string_view name) const;

    // The oldest component that is a T, its object switched on or off; null when there is none. Cheap enough
    // to be asked on every use.
    template <class T>
    Handle<T> FindComponent() {
        T* const found = components_.First<T>();
        return found != nullptr ? Handle<T>(*found) : nullptr;
    }
    // All components that are a T, in the order of their creation. Good until one comes or goes.
    template <class T>
    const std::vector<Component*>& FindComponents() {
        return components_.AllOf<T>();
    }

    // A copy of the object and all below it, named "X(Clone)", below `parent` or at the root of the active
    // scene. What lead into the tree leads into the copy, and what played begins anew. Components that no
    // kind lists are left out.
    Handle<GameObject> Copy(const GameObject& original, GameObject* parent = nullptr,
                            Stays stays = Stays::PlaceInWorld);
    // Copies of all children of the object, at the root of the active scene and with their own names. They
    // are one tree: what leads from one to another does so in the copies.
    void CopyChildren(const GameObject& original);
    // The root of a template: only copies of it will ever do something. Its components are added as usual.
    Handle<GameObject> CreateTemplate(std::string name) { return Make(templates_, std::move(name), nullptr); }

    // What components copies and files can bring.
    ComponentKinds& Kinds() noexcept { return kinds_; }

    // Gives whoever is new its first pose. Cameras do this before they draw.
    void AnimateNew();

    // Destroys all objects, the youngest first. There can be no new ones from then on.
    void DestroyAll();

    // ---- Scenes

    // `build` makes the objects of the scene with that number.
    void Register(int buildIndex, std::function<void(Scenes&)> build);
    // The same for one that is known by its name, until the returned object goes. A younger one of that name
    // comes first.
    [[nodiscard]] std::shared_ptr<const void> Register(std::string name, std::function<void(Scenes&)> build);

    // At the beginning of the next frame, destroys all objects that are not kept across scenes, ends all
    // scenes that were added, and builds the new one; the operation is done then. std::out_of_range when no
    // such scene is registered.
    std::shared_ptr<SceneLoad> Load(int buildIndex);
    std::shared_ptr<SceneLoad> Load(std::string_view name);
    // At the beginning of the next frame, builds another scene beside those that there are. It can be there
    // twice.
    std::shared_ptr<SceneLoad> Add(std::string_view name);
    // At the beginning of the next frame, destroys the oldest added scene of that name with all its objects,
    // so that one can be added again before the last one goes. std::out_of_range when there is none.
    std::shared_ptr<AsyncOperation> Remove(std::string_view name);
    // The same for the one that Add brought, or is still to bring.
    std::shared_ptr<AsyncOperation> Remove(std::shared_ptr<const SceneLoad> added);

    // The youngest of that name; null when there is none. The main scene has no name.
    Handle<Scene> FindScene(std::string_view name) const;
    // Where new objects come. It is the main scene at first, and again when the active one ends.
    Handle<Scene> Active() const noexcept { return *active_; }
    void SetActive(Scene& scene);

    // Brings `text` to the method of that name of the first object of that name, at the beginning of the next
    // frame. An unknown object or method is an error in the log. From any thread.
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
    // Calls `call` with all components that are on, of those that are there now.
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
    std::vector<std::unique_ptr<Scene>> ended_;  // until their objects are freed
    Scene* active_ = &main_;
    std::vector<std::unique_ptr<GameObject>> objects_;  // in the order of their creation
    ComponentIndex components_;
    ObjectCopier copier_;
    Bodies bodies_{*this};
    bool hasDestroyed_ = false;
    bool hasNew_ = false;  // somebody may not have been animated yet
    bool isEnding_ = false;
    const Varnis::Subscription update_;
    const Varnis::Subscription lateUpdate_;
    const Varnis::Subscription draw_;
    const Varnis::Subscription endOfFrame_;
};

}  // namespace Engine
