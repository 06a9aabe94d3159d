#include "platform/engine/FrameLoop.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <thread>
#include <utility>

#include "platform/engine/LoopState.h"

namespace Engine {

namespace {

double ToSeconds(std::chrono::nanoseconds time) {
    return std::chrono::duration<double>(time).count();
}

}  // namespace

void LoopState::Step(std::chrono::nanoseconds realTime) {
    if (stepping) throw std::logic_error("A frame cannot run inside another one");
    stepping = true;
    ++frameNumber;
    frameTime = std::chrono::nanoseconds(std::llround(static_cast<double>(realTime.count()) * timeScale));
    now.gameTime += frameTime;
    now.realTime += realTime;

    // Waits that begin in this frame, even before its update phase, must not end in that phase.
    const std::uint64_t firstWait = waitCount;
    Run(Phase::Input, waitCount);
    mainThread->RunPosted();
    for (physicsDue += frameTime; physicsDue >= physicsStep && !closed; physicsDue -= physicsStep) {
        Run(Phase::PhysicsStep, waitCount);
    }
    Run(Phase::Update, firstWait);
    Run(Phase::LateUpdate, waitCount);
    Run(Phase::Draw, waitCount);
    Run(Phase::EndOfFrame, waitCount);
    Run(Phase::Present, waitCount);
    stepping = false;
}

void LoopState::Run(Phase phase, std::uint64_t end) {
    if (closed) return;
    mainThread->Raise(Work(phase).event);
    Waits(phase).Resume(*mainThread, end, now);
}

void LoopState::Wait(std::shared_ptr<WaitInstruction> instruction, Waiter& waiter) {
    WaitQueue& queue = Waits(instruction != nullptr ? instruction->ResumesAfter() : Phase::Update);
    queue.Add(waiter, std::move(instruction), waitCount++, now);
}

void LoopState::Wait(const StepRoutine& routine, Waiter& waiter) {
    WaitQueue& queue = routine.HasEnded() ? Waits(Phase::Update) : routine.Waits();
    queue.Add(waiter, nullptr, waitCount++, now);
}

void LoopState::Close() {
    closed = true;
    stopRequested = true;
    mainThread->Close();
    // Abandoning a wait can add others.
    while (
        std::any_of(phases.begin(), phases.end(), [](const auto& phase) { return !phase.waits.IsEmpty(); })) {
        for (PhaseWork& phase : phases) phase.waits.Abandon();
    }
}

FrameLoop::FrameLoop(const Settings& settings) : state_(std::make_shared<LoopState>(settings.physicsStep)) {
    if (settings.physicsStep.count() < 1) throw std::invalid_argument("A physics step must take time");
    SetFrameRate(settings.frameRate);
}

FrameLoop::~FrameLoop() {
    state_->Close();
}

void FrameLoop::Step(std::chrono::nanoseconds frameTime) {
    const std::shared_ptr<LoopState> state = state_;
    state->Step(frameTime);
}

void FrameLoop::Run() {
    using Clock = std::chrono::steady_clock;
    const std::shared_ptr<LoopState> state = state_;
    Clock::time_point last = Clock::now();
    Clock::time_point due = last;
    while (!state->stopRequested.exchange(false)) {
        const std::chrono::nanoseconds frame =
            std::chrono::nanoseconds(std::chrono::seconds(1)) / state->frameRate;
        due = std::max(due + (state->drawingWaits ? frame * 3 / 4 : frame), Clock::now());
        std::this_thread::sleep_until(due);
        const Clock::time_point now = Clock::now();
        state->Step(now - last);
        last = now;
    }
}

void FrameLoop::Stop() noexcept {
    state_->stopRequested = true;
}

int FrameLoop::FrameRate() const noexcept {
    return state_->frameRate;
}

void FrameLoop::SetFrameRate(int framesPerSecond) {
    if (framesPerSecond < 1) throw std::invalid_argument("The frame rate must be at least 1");
    state_->frameRate = framesPerSecond;
}

void FrameLoop::SetDrawingWaits(bool drawingWaits) noexcept {
    state_->drawingWaits = drawingWaits;
}

std::int64_t FrameLoop::FrameNumber() const noexcept {
    return state_->frameNumber;
}

double FrameLoop::FrameSeconds() const noexcept {
    return ToSeconds(state_->frameTime);
}

double FrameLoop::GameSeconds() const noexcept {
    return ToSeconds(state_->now.gameTime);
}

double FrameLoop::RealSeconds() const noexcept {
    return ToSeconds(state_->now.realTime);
}

double FrameLoop::PhysicsStepSeconds() const noexcept {
    return ToSeconds(state_->physicsStep);
}

double FrameLoop::TimeScale() const noexcept {
    return state_->timeScale;
}

void FrameLoop::SetTimeScale(double scale) noexcept {
    state_->timeScale = scale;
}

Varnis::Subscription FrameLoop::On(Phase phase, std::function<void()> callback) {
    // An earlier callback of the same phase may have closed the loop.
    return state_->Work(phase).event.Subscribe([&state = *state_, callback = std::move(callback)] {
        if (!state.closed) callback();
    });
}

void FrameLoop::Wait(std::shared_ptr<WaitInstruction> instruction, Waiter& waiter) {
    state_->Wait(std::move(instruction), waiter);
}

void FrameLoop::Wait(const StepRoutine& routine, Waiter& waiter) {
    state_->Wait(routine, waiter);
}

const std::shared_ptr<Engine::MainThread>& FrameLoop::MainThread() const noexcept {
    return state_->mainThread;
}

}  // namespace Engine
