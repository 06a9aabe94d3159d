#pragma once

#include <list>
#include <memory>

#include "platform/engine/StepRoutine.h"

namespace Engine {

class FrameLoop;
struct LoopState;

// Runs step routines for whoever has it as a member or base. They end with it. Main thread only.
class RoutineOwner {
public:
    explicit RoutineOwner(FrameLoop& loop);
    ~RoutineOwner();
    RoutineOwner(const RoutineOwner&) = delete;
    RoutineOwner& operator=(const RoutineOwner&) = delete;

    // Runs the first step at once and the others as the frame loop comes to them. What a step throws ends the
    // routine and goes to the error handler. Does nothing for a routine that has been started before. An
    // inactive owner, or one whose loop is gone, stops the routine instead.
    StepRoutine Start(StepRoutine routine);

    // Stops all that were running when the call began.
    void StopAll();

    // Deactivating stops all routines; activating does not bring them back.
    bool IsActive() const noexcept { return active_; }
    void SetActive(bool active);

private:
    friend class StepRoutine::State;

    const std::weak_ptr<LoopState> loop_;
    bool active_ = true;
    std::list<StepRoutine> routines_;
};

}  // namespace Engine
