#pragma once

#include <chrono>
#include <functional>
#include <memory>

#include "platform/engine/Phase.h"

namespace Engine {

// Says how long to wait. It knows nothing of those who wait, so any number may share one. Derive from it for
// an answer of your own.
class WaitInstruction {
public:
    // What has passed since a wait began.
    struct Elapsed {
        std::chrono::nanoseconds gameTime;
        std::chrono::nanoseconds realTime;
    };

    virtual ~WaitInstruction() = default;

    // Asked for each wait after the callbacks of ResumesAfter(), for the first time when that phase comes
    // again: once per frame as a rule. The wait ends with the first false. An error ends it as well and goes
    // to the one who waits.
    virtual bool KeepWaiting(const Elapsed& elapsed) = 0;

    Phase ResumesAfter() const noexcept { return resumesAfter_; }

protected:
    explicit WaitInstruction(Phase resumesAfter = Phase::Update) : resumesAfter_(resumesAfter) {}

private:
    const Phase resumesAfter_;
};

// The end of this frame, after drawing; begun there, that of the next frame.
const std::shared_ptr<WaitInstruction>& EndOfFrame();
// The next physics step to begin.
const std::shared_ptr<WaitInstruction>& PhysicsStep();

// These end after the update callbacks, in the next frame at the earliest.
std::shared_ptr<WaitInstruction> Seconds(float gameTime);
std::shared_ptr<WaitInstruction> RealSeconds(float realTime);
std::shared_ptr<WaitInstruction> Until(std::function<bool()> predicate);
std::shared_ptr<WaitInstruction> While(std::function<bool()> predicate);

}  // namespace Engine
