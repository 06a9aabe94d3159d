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
    // The system, which is made on first use. A system that was disposed is not replaced.
    static T& Inst() {
        if (!world_) {
            inst_ = &WorldSystem::GetOrCreateSystem<T>();
            world_ = WorldSystem::Inst();
        }
        return *inst_;
    }

    // Null when nobody has used the system, or when its world has ended. For code that gives something back,
    // perhaps after the end of the world.
    static T* Find() { return world_ ? inst_ : nullptr; }

private:
    inline static Engine::Handle<WorldSystemImpl> world_;
    inline static T* inst_ = nullptr;
};

}  // namespace Code::System::World
