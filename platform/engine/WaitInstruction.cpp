/*
 * Supplies the built-in wait conditions: a phase, a span of game or real time, and a predicate.
 * The factories at the end return them as shared pointers to the base class. A condition holds
 * only its settings, while the elapsed time is passed in with each question, so one object can
 * serve several waits.
 */
#include "platform/engine/WaitInstruction.h"

#include <utility>

namespace Engine {

namespace {

// Ends at the first question. The phase given to the base class decides when that is asked.
class WaitForPhase final : public WaitInstruction {
public:
    explicit WaitForPhase(Phase phase) : WaitInstruction(phase) {}
    bool KeepWaiting(const Elapsed&) override { return false; }
};

// Compared as float, so that 0.1f seconds are over after exactly ten frames of 10 ms.
bool IsBefore(std::chrono::nanoseconds elapsed, float seconds) {
    // Ten frames give 0.1 as double, which is less than 0.1f (about 0.1000000015), so without the
    // cast an eleventh frame would be needed.
    return static_cast<float>(std::chrono::duration<double>(elapsed).count()) < seconds;
}

class WaitForGameTime final : public WaitInstruction {
public:
    explicit WaitForGameTime(float seconds) : seconds_(seconds) {}
    // A length of zero or less ends the wait at the first question.
    bool KeepWaiting(const Elapsed& elapsed) override { return IsBefore(elapsed.gameTime, seconds_); }

private:
    const float seconds_;
};

class WaitForRealTime final : public WaitInstruction {
public:
    explicit WaitForRealTime(float seconds) : seconds_(seconds) {}
    bool KeepWaiting(const Elapsed& elapsed) override { return IsBefore(elapsed.realTime, seconds_); }

private:
    const float seconds_;
};

class WaitForPredicate final : public WaitInstruction {
public:
    WaitForPredicate(std::function<bool()> predicate, bool awaited)
        : predicate_(std::move(predicate)), awaited_(awaited) {}
    // Until passes true and so waits while the predicate gives false; While is the reverse. An
    // exception from the predicate leaves through here and ends the wait.
    bool KeepWaiting(const Elapsed&) override { return predicate_() != awaited_; }

private:
    const std::function<bool()> predicate_;
    const bool awaited_;
};

}  // namespace

// Shared instructions are never destroyed, since static objects may still use them at exit.

const std::shared_ptr<WaitInstruction>& EndOfFrame() {
    static const auto& shared =
        *new std::shared_ptr<WaitInstruction>(std::make_shared<WaitForPhase>(Phase::EndOfFrame));
    return shared;
}

const std::shared_ptr<WaitInstruction>& PhysicsStep() {
    static const auto& shared =
        *new std::shared_ptr<WaitInstruction>(std::make_shared<WaitForPhase>(Phase::PhysicsStep));
    return shared;
}

std::shared_ptr<WaitInstruction> Seconds(float gameTime) {
    return std::make_shared<WaitForGameTime>(gameTime);
}

std::shared_ptr<WaitInstruction> RealSeconds(float realTime) {
    return std::make_shared<WaitForRealTime>(realTime);
}

std::shared_ptr<WaitInstruction> Until(std::function<bool()> predicate) {
    return std::make_shared<WaitForPredicate>(std::move(predicate), true);
}

std::shared_ptr<WaitInstruction> While(std::function<bool()> predicate) {
    return std::make_shared<WaitForPredicate>(std::move(predicate), false);
}

}  // namespace Engine
