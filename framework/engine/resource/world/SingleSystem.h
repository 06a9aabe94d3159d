#pragma once

#include "framework/engine/resource/world/WorldSystem.h"

namespace Code::System::World {

// Base of a system that exists once in each world:
//
//     class Weather final : public SingleSystem<Weather> {
//     public:
//         int Drops = 0;
//
//     private:
//         void OnUpdate(float) override { ++Drops; }
//     };
//
// Main thread only.
template <class T>
class SingleSystem : public BaseSystem {
public:
    // Made when somebody first asks. It stays the same when it has been disposed.
    static T& Inst() {
        if (!world_) {
            inst_ = &WorldSystem::GetOrCreateSystem<T>();
            world_ = WorldSystem::Inst();
        }
        return *inst_;
    }

    // Null when nobody has asked, or its world has ended. For those who give something back, perhaps as the
    // last ones.
    static T* Find() { return world_ ? inst_ : nullptr; }

private:
    inline static Engine::Handle<WorldSystemImpl> world_;
    inline static T* inst_ = nullptr;
};

}  // namespace Code::System::World
