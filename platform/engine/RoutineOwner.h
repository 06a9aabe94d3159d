#pragma once

#include <list>
#include <memory>

#include "platform/engine/StepRoutine.h"

namespace Engine {

class FrameLoop;
struct LoopState;

// Runs the step routines of an object that has it as a member or base, and stops them when it is destroyed.
// Main thread only.
class RoutineOwner {
public:
    explicit RoutineOwner(FrameLoop& loop);
    ~RoutineOwner();
    RoutineOwner(const RoutineOwner&) = delete;
    RoutineOwner& operator=(const RoutineOwner&) = delete;

    // Runs the first step at once, and the others when their waits end. An exception in a step ends the
    // routine and goes to the error handler. Does nothing for a routine that has been started before. If the
    // owner is inactive or its frame loop is gone, the routine is stopped instead.
    StepRoutine Start(StepRoutine routine);

    // Stops all routines that were running when the call began.
    void StopAll();

    // Deactivating stops all routines; activating does not start them again.
    bool IsActive() const noexcept { return active_; }
    void SetActive(bool active);

private:
    friend class StepRoutine::State;

    const std::weak_ptr<LoopState> loop_;
    bool active_ = true;
    std::list<StepRoutine> routines_;
};

}  // namespace Engine
