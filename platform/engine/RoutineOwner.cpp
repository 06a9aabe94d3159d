/*
 * Starts routines on a frame loop that it refers to weakly, so that an owner may outlive its loop.
 */
#include "platform/engine/RoutineOwner.h"

#include <utility>

#include "platform/engine/FrameLoop.h"
#include "platform/engine/LoopState.h"

namespace Engine {

RoutineOwner::RoutineOwner(FrameLoop& loop) : loop_(loop.state_) {}

RoutineOwner::~RoutineOwner() {
    SetActive(false);
}

StepRoutine RoutineOwner::Start(StepRoutine routine) {
    if (routine.HasEnded() || routine.HasStarted()) return routine;
    // Keeps the state alive during the first step, even if that step destroys the loop.
    const std::shared_ptr<LoopState> loop = loop_.lock();
    if (active_ && loop != nullptr && !loop->closed) {
        // The first step may destroy this owner.
        routine.Start(*this, loop);
    } else {
        routine.Stop();
    }
    return routine;
}

void RoutineOwner::StopAll() {
    // A copy, so that the loop stays valid when stopping a routine changes the list.
    std::list<StepRoutine> running = routines_;
    for (StepRoutine& routine : running) routine.Stop();
}

void RoutineOwner::SetActive(bool active) {
    active_ = active;
    if (!active) StopAll();
}

}  // namespace Engine
