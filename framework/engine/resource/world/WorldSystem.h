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

// Runs the systems in each frame, the youngest first. It exists once for each application and survives its
// scenes; the systems end with it. Everybody goes through WorldSystem.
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
    // All that there ever were: somebody may still hold one that was disposed.
    std::vector<std::unique_ptr<BaseSystem>> owned_;
    std::vector<BaseSystem*> systems_;  // the youngest last; null for those who have left
};

// The way to the systems of the running application, and to numbers that nothing else in it bears. Main
// thread only.
class WorldSystem {
public:
    static WorldSystemImpl& Inst() { return WorldSystemImpl::Instance(); }

    // 1, 2, 3 and so on.
    static std::int64_t GenerateSerial() { return Inst().GenerateSerial(); }

    // From the next frame on, it works before all others.
    static void AddSystem(std::unique_ptr<BaseSystem> system) { Inst().AddSystem(std::move(system)); }
    // Disposes of it. One that is in no list is left alone.
    static void ReleaseSystem(BaseSystem& system) { Inst().ReleaseSystem(system); }

    template <class T>
    static T& CreateSystem() {
        auto made = std::make_unique<T>();
        T& system = *made;
        AddSystem(std::move(made));
        return system;
    }
    // The youngest that is a T.
    template <class T>
    static T& GetOrCreateSystem() {
        T* const found = Inst().FindSystem<T>();
        return found ? *found : CreateSystem<T>();
    }

    // Calls somebody else's `callback`. What it throws is logged, and the pass goes on.
    template <class Callback>
    static void Call(Callback&& callback) noexcept {
        Engine::Application::Current().Loop().MainThread()->Call(std::forward<Callback>(callback));
    }
};

}  // namespace Code::System::World
