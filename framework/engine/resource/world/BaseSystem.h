#pragma once

#include "framework/core/base/Disposable.h"

namespace Code::System::World {

// Works once in each frame until it is disposed. WorldSystem makes it. Main thread only.
class BaseSystem : public Varnis::Disposable {
public:
    void Create() { OnCreate(); }
    void Update(float deltaTime) {
        if (!IsDisposed()) OnUpdate(deltaTime);
    }

protected:
    // Takes the system out of its world.
    void Disposing() override;

    // Called when the system has joined its world.
    virtual void OnCreate() {}
    // `deltaTime` is the game time since the last frame, in seconds. An exception from here ends the update
    // of all systems in this frame, so callbacks are called through WorldSystem::Call.
    virtual void OnUpdate(float) {}
};

}  // namespace Code::System::World
