#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>

#include "base/events/Listener.h"
#include "platform/engine/MainThread.h"
#include "platform/engine/Phase.h"
#include "platform/engine/StepRoutine.h"
#include "platform/engine/WaitInstruction.h"
#include "platform/engine/Waiter.h"

namespace Engine {

struct LoopState;

// Runs the frames of the game. Each one consists of: input; posted work; physics steps; update; late update;
// draw; end of frame; present. A phase first calls its callbacks, then goes on with the waits that ended
// there, both in the order in which they began.
//
// Tests and servers call Step with a frame time of their choice and get the same frames every time; a client
// calls Run.
//
// All members belong to the main thread, which is the one that makes the loop, except Stop. Any callback may
// destroy the loop: nothing else of that frame runs then, waits are abandoned and step routines destroyed.
class FrameLoop {
public:
    struct Settings {
        std::chrono::nanoseconds physicsStep = std::chrono::milliseconds(20);  // game time; above zero
        int frameRate = 60;
    };

    FrameLoop() : FrameLoop(Settings()) {}
    explicit FrameLoop(const Settings& settings);
    ~FrameLoop();
    FrameLoop(const FrameLoop&) = delete;
    FrameLoop& operator=(const FrameLoop&) = delete;

    // Runs one frame, `frameTime` of real time after the last. Frames do not nest: std::logic_error.
    void Step(std::chrono::nanoseconds frameTime);

    // Runs frames at FrameRate() by the steady clock until Stop is called. A frame that comes late is not
    // made up for.
    void Run();
    // Ends Run after the present frame; called before Run, it ends that at once. From any thread.
    void Stop() noexcept;

    // Frames per second that Run aims at. Less than one is std::invalid_argument.
    int FrameRate() const noexcept;
    void SetFrameRate(int framesPerSecond);
    // When a frame itself waits until the display has taken it, Run leaves the time to the display. The clock
    // only holds back frames that come far too early, as they do while nobody sees the window.
    void SetDrawingWaits(bool drawingWaits) noexcept;

    // Times are those of the present frame's beginning and stay the same throughout it.
    std::int64_t FrameNumber() const noexcept;  // 1 in the first frame
    double FrameSeconds() const noexcept;       // game time since the frame before
    double GameSeconds() const noexcept;        // game time since the start
    double RealSeconds() const noexcept;        // real time since the start
    double PhysicsStepSeconds() const noexcept;

    // Game time per real time, from the next frame on: 1 at first, 0 halts the game. Not negative.
    double TimeScale() const noexcept;
    void SetTimeScale(double scale) noexcept;

    // Calls `callback` in every such phase, from the next one on, for as long as the subscription is kept.
    [[nodiscard]] Varnis::Subscription On(Phase phase, std::function<void()> callback);

    // Begins a wait; null waits for the next frame. A wait that `waiter` has already begun is cancelled.
    void Wait(std::shared_ptr<WaitInstruction> instruction, Waiter& waiter);
    // Waits until a routine that was given to an owner has ended. The waiter goes on in that very moment; if
    // the routine was stopped or had ended before, after the next update callbacks.
    void Wait(const StepRoutine& routine, Waiter& waiter);

    // Posting, errors, and who is on the main thread.
    const std::shared_ptr<Engine::MainThread>& MainThread() const noexcept;

private:
    friend class RoutineOwner;

    const std::shared_ptr<LoopState> state_;
};

}  // namespace Engine
