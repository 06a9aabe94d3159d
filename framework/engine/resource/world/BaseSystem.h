#pragma once

#include "framework/core/base/Disposable.h"

namespace Code::System::World {

// Works once in each frame, for as long as it is not disposed. WorldSystem makes it; main thread only.
class BaseSystem : public Varnis::Disposable {
public:
    void Create() { OnCreate(); }
    void Update(float deltaTime) {
        if (!IsDisposed()) OnUpdate(deltaTime);
    }

protected:
    // Takes the system out of its world.
    void Disposing() override;

    // When it has joined its world.
    virtual void OnCreate() {}
    // `deltaTime` is the game time since the last frame, in seconds. What it throws ends the pass of all
    // systems for this frame, so it catches what callbacks throw (WorldSystem::Call).
    virtual void OnUpdate(float) {}
};

}  // namespace Code::System::World
