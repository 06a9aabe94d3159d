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
// draw; end of frame; present. A phase first calls its callbacks, then ends the waits that are due, both in
// the order in which they began.
//
// Tests and servers call Step with a frame time of their choice, and get the same frames every time; a client
// calls Run.
//
// All members belong to the main thread, which is the one that makes the loop, except Stop. Any callback may
// destroy the loop: the rest of the frame is skipped, waits are abandoned and step routines destroyed.
class FrameLoop {
public:
    struct Settings {
        std::chrono::nanoseconds physicsStep = std::chrono::milliseconds(20);  // of game time; above 0
        int frameRate = 60;
    };

    FrameLoop() : FrameLoop(Settings()) {}
    explicit FrameLoop(const Settings& settings);
    ~FrameLoop();
    FrameLoop(const FrameLoop&) = delete;
    FrameLoop& operator=(const FrameLoop&) = delete;

    // Runs one frame, `frameTime` of real time after the last one. Throws std::logic_error inside another
    // frame.
    void Step(std::chrono::nanoseconds frameTime);

    // Runs frames at FrameRate() by the steady clock until Stop is called. When a frame is late, the next
    // ones are not run faster to catch up.
    void Run();
    // Ends Run after the current frame. Called before Run, it ends Run at once. From any thread.
    void Stop() noexcept;

    // Frames a second that Run aims at. Throws std::invalid_argument below 1.
    int FrameRate() const noexcept;
    void SetFrameRate(int framesPerSecond);
    // Pass true when presenting a frame waits for the display, which then keeps the pace. The clock only
    // holds back frames that come far too early, as they do while the window is hidden.
    void SetDrawingWaits(bool drawingWaits) noexcept;

    // All times are those at the beginning of the current frame, and stay the same throughout it.
    std::int64_t FrameNumber() const noexcept;  // 1 in the first frame
    double FrameSeconds() const noexcept;       // game time since the last frame
    double GameSeconds() const noexcept;        // game time since the start
    double RealSeconds() const noexcept;        // real time since the start
    double PhysicsStepSeconds() const noexcept;

    // Game time for each second of real time, from the next frame on: 1 is the default, 0 halts the game. Not
    // negative.
    double TimeScale() const noexcept;
    void SetTimeScale(double scale) noexcept;

    // Calls `callback` in this phase of every frame, from the next time on, for as long as the subscription
    // is kept.
    [[nodiscard]] Varnis::Subscription On(Phase phase, std::function<void()> callback);

    // Begins a wait; null waits for the next frame. A wait that `waiter` has already begun is cancelled.
    void Wait(std::shared_ptr<WaitInstruction> instruction, Waiter& waiter);
    // Waits until a routine that was given to an owner has ended. The waiter continues as soon as the routine
    // ends; if the routine is stopped or has ended already, after the next update callbacks.
    void Wait(const StepRoutine& routine, Waiter& waiter);

    // For posting work to the main thread, reporting errors, and asking whether this is the main thread.
    const std::shared_ptr<Engine::MainThread>& MainThread() const noexcept;

private:
    friend class RoutineOwner;

    const std::shared_ptr<LoopState> state_;
};

}  // namespace Engine
