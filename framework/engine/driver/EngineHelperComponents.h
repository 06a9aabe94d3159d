#pragma once

#include <functional>

#include "platform/engine/scene/Component.h"

// The components on the object of EngineHelper.
namespace Varnis::Engine3D {

// Calls functions later.
class EngineDelayInvoke final : public Engine::Component {
public:
    using Component::Component;

    // Calls `cb` after `sec` seconds of game time. Up to 0.0001 seconds means the end of the frame.
    Engine::StepRoutine Delay(float sec, std::function<void()> cb) {
        return Routines().Start(StartNew(sec, std::move(cb)));
    }
    // The same as a routine that the caller has to run.
    static Engine::StepRoutine StartNew(float sec, std::function<void()> cb);
};

// Calls functions that any thread has queued, on the main thread at the next update. Functions that are
// queued during this are called in the same frame. After one that throws, the rest waits for the next update.
class EngineMainThreadDispatcher final : public Engine::Component {
public:
    using Component::Component;

    // Queues a function. All dispatchers share one queue, which waits until there is a dispatcher (see
    // EngineHelper::HelperComponent). Any thread may call this.
    static void Enqueue(std::function<void()> action);
    // Drops the functions that still wait.
    static void Clear();

private:
    void OnUpdate() override;
};

// Adds both of these components to its object.
class EngineTotalComponent final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<EngineDelayInvoke> DelayInvoke;
    Engine::Handle<EngineMainThreadDispatcher> MainThreadDispatcher;

private:
    void OnCreated() override;
};

}  // namespace Varnis::Engine3D
