#pragma once

#include <chrono>
#include <functional>
#include <memory>

#include "platform/engine/Phase.h"

namespace Engine {

// Says how long a wait takes. It keeps nothing about single waits, so any number of them may share one.
// Derive from it for conditions of your own.
class WaitInstruction {
public:
    // The time since the wait began.
    struct Elapsed {
        std::chrono::nanoseconds gameTime;
        std::chrono::nanoseconds realTime;
    };

    virtual ~WaitInstruction() = default;

    // Called for each wait after the callbacks of the phase ResumesAfter(), usually once a frame, from the
    // next such phase on. The first false ends the wait. An exception ends it as well, and is passed to the
    // waiter.
    virtual bool KeepWaiting(const Elapsed& elapsed) = 0;

    Phase ResumesAfter() const noexcept { return resumesAfter_; }

protected:
    explicit WaitInstruction(Phase resumesAfter = Phase::Update) : resumesAfter_(resumesAfter) {}

private:
    const Phase resumesAfter_;
};

// Waits for the end of this frame, after drawing. A wait that begins in that phase ends in the next frame.
const std::shared_ptr<WaitInstruction>& EndOfFrame();
// Waits for the next physics step.
const std::shared_ptr<WaitInstruction>& PhysicsStep();

// These waits end after the update callbacks, in the next frame at the earliest.
std::shared_ptr<WaitInstruction> Seconds(float gameTime);
std::shared_ptr<WaitInstruction> RealSeconds(float realTime);
std::shared_ptr<WaitInstruction> Until(std::function<bool()> predicate);
std::shared_ptr<WaitInstruction> While(std::function<bool()> predicate);

}  // namespace Engine
