#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/engine/AsyncOperation.h"
#include "platform/engine/FrameLoop.h"
#include "platform/engine/scene/ComponentIndex.h"
#include "platform/engine/scene/GameObject.h"

namespace Engine {

class Log;

// All objects of the game, and the scenes that build them. One scene is loaded at a time. Main thread only,
// except Send.
class Scenes {
public:
    Scenes(FrameLoop& loop, Log& log);
    ~Scenes() { DestroyAll(); }
    Scenes(const Scenes&) = delete;
    Scenes& operator=(const Scenes&) = delete;

    // Several objects may have the same name.
    Handle<GameObject> Create(std::string name);
    // The oldest object of that name, switched on or off; null when there is none.
    Handle<GameObject> Find(std::string_view name) const;

    // The oldest component that is a T, its object switched on or off; null when there is none. Cheap enough
    // to be asked on every use.
    template <class T>
    Handle<T> FindComponent() {
        T* const found = components_.First<T>();
        return found != nullptr ? Handle<T>(*found) : nullptr;
    }

    // Destroys all objects, the youngest first. There can be no new ones from then on.
    void DestroyAll();

    // `build` makes the objects of the scene with that number.
    void Register(int buildIndex, std::function<void(Scenes&)> build);
    // At the beginning of the next frame, destroys all objects that are not kept across scenes and builds the
    // new ones; the operation is done then. std::out_of_range when no such scene is registered.
    std::shared_ptr<AsyncOperation> Load(int buildIndex);

    // Brings `text` to the method of that name of the first object of that name, at the beginning of the next
    // frame. An unknown object or method is an error in the log. From any thread.
    void Send(std::string object, std::string method, std::string text);

    FrameLoop& Loop() const noexcept { return loop_; }

private:
    friend class GameObject;
    class Loading;

    void Update();
    void Replace(const std::function<void(Scenes&)>& build);
    void Deliver(const std::string& object, const std::string& method, const std::string& text);
    void FreeDestroyed();

    FrameLoop& loop_;
    Log& log_;
    std::map<int, std::function<void(Scenes&)>> builders_;
    std::vector<std::unique_ptr<GameObject>> objects_;  // in the order of their creation
    ComponentIndex components_;
    bool hasDestroyed_ = false;
    bool isEnding_ = false;
    const Varnis::Subscription update_;
    const Varnis::Subscription endOfFrame_;
};

}  // namespace Engine
