#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <cstdint>
#include <memory>

#include "base/events/Event.h"
#include "platform/engine/FrameLoop.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/WaitQueue.h"

namespace Engine {

// The state that a running frame uses. The frame shares it, so that a callback can destroy the FrameLoop.
struct LoopState {
    explicit LoopState(std::chrono::nanoseconds step) : physicsStep(step) {}

    void Step(std::chrono::nanoseconds frameTime);
    void Wait(std::shared_ptr<WaitInstruction> instruction, Waiter& waiter);
    void Wait(const StepRoutine& routine, Waiter& waiter);
    // Makes the waits of `queue` end after the next update callbacks.
    void Release(WaitQueue& queue) noexcept { queue.MoveTo(Waits(Phase::Update)); }
    void Close();

    struct PhaseWork {
        Varnis::Event<> event;
        WaitQueue waits;
    };
    PhaseWork& Work(Phase phase) noexcept { return phases[static_cast<std::size_t>(phase)]; }
    WaitQueue& Waits(Phase phase) noexcept { return Work(phase).waits; }

    const std::shared_ptr<MainThread> mainThread = std::make_shared<MainThread>();
    const std::chrono::nanoseconds physicsStep;
    int frameRate = 0;
    bool drawingWaits = false;
    double timeScale = 1;
    std::atomic<bool> stopRequested = false;

    std::int64_t frameNumber = 0;
    std::chrono::nanoseconds frameTime{};  // game time of this frame
    WaitInstruction::Elapsed now{};        // since the start
    std::chrono::nanoseconds physicsDue{};

    std::array<PhaseWork, static_cast<std::size_t>(Phase::Present) + 1> phases;
    std::uint64_t waitCount = 0;
    bool stepping = false;
    bool closed = false;

private:
    // Runs the callbacks of a phase, then ends waits. Only waits with a number below `end` can end.
    void Run(Phase phase, std::uint64_t end);
};

}  // namespace Engine
