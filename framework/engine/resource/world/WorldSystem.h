#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>
#include <vector>

#include "framework/engine/resource/world/BaseSystem.h"
#include "platform/engine/Application.h"
#include "platform/engine/scene/SceneSingleton.h"

namespace Code::System::World {

// Runs the systems in each frame, the newest one first. There is one of these for each application. It
// survives scenes, and its systems end with it. Other code uses WorldSystem.
class WorldSystemImpl final : public Global::Common::SceneSingleton<WorldSystemImpl> {
public:
    static constexpr std::string_view kFullTypeName = "[WorldSystem]";
    using SceneSingleton::SceneSingleton;

    std::int64_t GenerateSerial() noexcept { return ++serialGenerator_; }
    void AddSystem(std::unique_ptr<BaseSystem> system);
    void ReleaseSystem(BaseSystem& system);

    template <class T>
    T* FindSystem() const {
        for (std::size_t i = systems_.size(); i-- > 0;)
            if (T* const found = dynamic_cast<T*>(systems_[i])) return found;
        return nullptr;
    }

private:
    void OnUpdate() override;

    std::int64_t serialGenerator_ = 0;
    // All systems that were ever added. Somebody may still hold one that was disposed.
    std::vector<std::unique_ptr<BaseSystem>> owned_;
    std::vector<BaseSystem*> systems_;  // the newest last; null for those that have left
};

// Gives access to the systems of the running application, and to serials that are unique in it. Main thread
// only.
class WorldSystem {
public:
    static WorldSystemImpl& Inst() { return WorldSystemImpl::Instance(); }

    // Gives 1, 2, 3 and so on.
    static std::int64_t GenerateSerial() { return Inst().GenerateSerial(); }

    // From the next frame on, the system works before all others.
    static void AddSystem(std::unique_ptr<BaseSystem> system) { Inst().AddSystem(std::move(system)); }
    // Disposes of the system. Does nothing when it has left already.
    static void ReleaseSystem(BaseSystem& system) { Inst().ReleaseSystem(system); }

    template <class T>
    static T& CreateSystem() {
        auto made = std::make_unique<T>();
        T& system = *made;
        AddSystem(std::move(made));
        return system;
    }
    // The newest system that is a T. If there is none, it is made.
    template <class T>
    static T& GetOrCreateSystem() {
        T* const found = Inst().FindSystem<T>();
        return found ? *found : CreateSystem<T>();
    }

    // Calls code that may throw. The exception is logged, and the update goes on.
    template <class Callback>
    static void Call(Callback&& callback) noexcept {
        Engine::Application::Current().Loop().MainThread()->Call(std::forward<Callback>(callback));
    }
};

}  // namespace Code::System::World
