#pragma once

#include <memory>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/RoutineOwner.h"

namespace Global::Common::CoroutineAwaiter {

// Ties the tasks of the process to its frame loop. Made once, on the main thread, right after the loop, and
// gone before it; without one there is no main thread to wait on. Threads that complete tasks of the main
// thread end before it, or the memory of those who wait is given back on them.
class AwaiterManager {
public:
    explicit AwaiterManager(Engine::FrameLoop& loop);
    ~AwaiterManager();
    AwaiterManager(const AwaiterManager&) = delete;
    AwaiterManager& operator=(const AwaiterManager&) = delete;

    // From any thread. InvalidOperationException when there is none.
    static AwaiterManager& Instance();

    // Where work for the main thread is posted.
    const std::shared_ptr<Engine::MainThread>& EngineContext() const { return engineContext_; }
    int EngineThreadID() const { return engineContext_->Id(); }

    // Runs the routines that awaiting starts. Main thread only.
    Engine::RoutineOwner& Routines() { return routines_; }

private:
    const std::shared_ptr<Engine::MainThread> engineContext_;
    Engine::RoutineOwner routines_;
};

}  // namespace Global::Common::CoroutineAwaiter
