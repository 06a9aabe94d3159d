#pragma once

#include <functional>

#include "platform/engine/scene/Component.h"

// What EngineHelper keeps on its own object.
namespace Varnis::Engine3D {

// Calls functions later.
class EngineDelayInvoke final : public Engine::Component {
public:
    using Component::Component;

    // After so many seconds of game time. Up to a tenth of a millisecond it is the end of the frame.
    Engine::StepRoutine Delay(float sec, std::function<void()> cb) {
        return Routines().Start(StartNew(sec, std::move(cb)));
    }
    // The same for others to run.
    static Engine::StepRoutine StartNew(float sec, std::function<void()> cb);
};

// Calls functions that any thread has queued, on the main thread with the next update. Those that they queue
// there themselves follow in the same frame. One that throws leaves those behind it to the next.
class EngineMainThreadDispatcher final : public Engine::Component {
public:
    using Component::Component;

    // All dispatchers share one queue, which waits until there is one (EngineHelper::HelperComponent). From
    // any thread.
    static void Enqueue(std::function<void()> action);
    // Drops what waits.
    static void Clear();

private:
    void OnUpdate() override;
};

// Brings both of them to its object.
class EngineTotalComponent final : public Engine::Component {
public:
    using Component::Component;

    Engine::Handle<EngineDelayInvoke> DelayInvoke;
    Engine::Handle<EngineMainThreadDispatcher> MainThreadDispatcher;

private:
    void OnCreated() override;
};

}  // namespace Varnis::Engine3D
