/*
 * Runs coroutines step by step and links them to the waits between steps. Start puts a handle into
 * the owner's list and calls Run, which resumes the coroutine through Advance and lets BeginWait
 * turn the yielded value into a wait. When that wait ends, OnWaitEnded calls Run again. At the
 * end, by itself or through Stop, the routine leaves its owner and the routines waiting for it are
 * let go. The state owns the coroutine frame and is shared by all handles.
 */
#include "platform/engine/StepRoutine.h"

#include <list>

#include "platform/engine/LoopState.h"
#include "platform/engine/RoutineOwner.h"
#include "platform/engine/WaitQueue.h"

namespace Engine {

class StepRoutine::State final : public Waiter, public std::enable_shared_from_this<State> {
public:
    explicit State(std::coroutine_handle<> frame) : frame_(frame) {}
    ~State() { DestroyFrame(); }

    bool HasStarted() const noexcept { return hasStarted_; }
    bool HasEnded() const noexcept { return hasEnded_; }
    const Yielded& Current() const noexcept { return current_; }
    WaitQueue& Waits() noexcept { return waits_; }

    void Start(RoutineOwner& owner, const std::shared_ptr<LoopState>& loop) {
        hasStarted_ = true;
        owner_ = &owner;
        // The handle in the list keeps the state alive while the routine runs. List iterators stay
        // valid when others are erased, so place_ can be used for removal later.
        place_ = owner.routines_.insert(owner.routines_.end(), StepRoutine(shared_from_this()));
        loop_ = loop;
        Run(*loop);
    }

    bool Advance();
    void Stop();

    // Called by the coroutine's promise.
    void SetCurrent(Yielded value) {
        // A routine that stopped itself still runs up to its next co_yield. That value is dropped,
        // since Stop has already cleared current_.
        if (!hasEnded_) current_ = std::move(value);
    }
    void SetFailure(std::exception_ptr error) noexcept { failure_ = std::move(error); }
    void ThrowWaitError() {
        if (waitError_ != nullptr) std::rethrow_exception(std::exchange(waitError_, nullptr));
    }

private:
    void Run(LoopState& loop);
    void BeginWait(LoopState& loop);
    void LeaveOwner();
    void DestroyFrame();

    void OnWaitEnded(std::exception_ptr error) override {
        waitError_ = std::move(error);
        // The caller keeps the loop alive, so lock() does not return null.
        Run(*loop_.lock());
    }
    void OnWaitAbandoned() noexcept override { Stop(); }

    std::coroutine_handle<> frame_;
    bool hasStarted_ = false;
    bool hasEnded_ = false;
    // Guards against destroying the frame while its code is executing.
    bool isRunning_ = false;
    Yielded current_;
    std::exception_ptr waitError_;  // what the wait threw, for the coroutine
    std::exception_ptr failure_;    // what the coroutine threw, for the caller

    RoutineOwner* owner_ = nullptr;  // null while no owner runs the routine
    std::list<StepRoutine>::iterator place_;
    std::weak_ptr<LoopState> loop_;
    WaitQueue waits_;  // waits for the end of this routine

    // A routine that this one started by yielding it. The inner one may refer to local variables of the outer
    // one, so its frame is destroyed first.
    std::shared_ptr<State> inner_;
    std::shared_ptr<State> outerToDestroy_;
};

bool StepRoutine::State::Advance() {
    if (hasEnded_) return false;
    isRunning_ = true;
    frame_.resume();
    isRunning_ = false;
    if (frame_.done()) hasEnded_ = true;
    // Covers a step that stopped its own routine: Stop left the frame alone, and it is destroyed
    // here once suspended. Local variables are thus gone before a failure is thrown to the caller.
    if (hasEnded_) DestroyFrame();
    if (failure_ != nullptr) std::rethrow_exception(std::exchange(failure_, nullptr));
    return !hasEnded_;
}

void StepRoutine::State::Run(LoopState& loop) {
    // LeaveOwner may drop the last other handle, and this object is still used after it.
    const std::shared_ptr<State> self = shared_from_this();
    // Steps follow each other at once while there is nothing to wait for, for example after
    // yielding a routine that has already ended.
    do {
        inner_ = nullptr;
        loop.mainThread->Call([this] { Advance(); });
        if (!hasEnded_) BeginWait(loop);
    } while (!hasEnded_ && !IsWaiting());
    if (!hasEnded_) return;
    LeaveOwner();
    waits_.Resume(*loop.mainThread, loop.waitCount, loop.now);
}

// Begins the wait for what the step yielded. Begins none when the routine can continue at once.
void StepRoutine::State::BeginWait(LoopState& loop) {
    if (const auto* instruction = std::get_if<std::shared_ptr<WaitInstruction>>(&current_)) {
        loop.Wait(*instruction, *this);
        return;
    }
    const auto* yielded = std::get_if<StepRoutine>(&current_);
    if (yielded == nullptr || yielded->state_ == nullptr) {
        loop.Wait(nullptr, *this);
        return;
    }
    // A copy, because starting the routine may stop this one, and Stop clears current_, to which
    // `yielded` points.
    const StepRoutine routine = *yielded;
    if (!routine.state_->HasStarted()) {
        // Set before the start, since the first step runs inside it and may already stop this
        // routine, which must then find its inner one.
        inner_ = routine.state_;
        owner_->Start(routine);
    }
    // The first step of the inner routine may have ended either of the two. Then no wait begins,
    // and Run decides whether to go on.
    if (!hasEnded_ && !routine.HasEnded()) loop.Wait(routine, *this);
}

void StepRoutine::State::Stop() {
    if (hasEnded_) return;
    const std::shared_ptr<State> self = shared_from_this();
    // Set first, so that a nested Stop, such as one from a destructor or a waiting routine,
    // returns at once.
    hasEnded_ = true;
    Cancel();
    LeaveOwner();
    current_ = {};
    if (const std::shared_ptr<LoopState> loop = loop_.lock()) {
        loop->Release(waits_);
    } else {
        // The loop is gone, so nothing could resume the waiting routines. Abandoning their waits
        // stops them too.
        waits_.Abandon();
    }
    const std::shared_ptr<State> inner = std::exchange(inner_, nullptr);
    if (inner != nullptr) inner->Stop();
    // A frame that outlived Stop means that the inner routine, or one further inside, is still
    // executing. This frame is then handed over and destroyed after the inner one.
    if (inner != nullptr && inner->frame_) {
        // The inner routine is running, and has stopped this one.
        inner->outerToDestroy_ = self;
    } else if (!isRunning_) {
        DestroyFrame();
    }
}

void StepRoutine::State::LeaveOwner() {
    if (RoutineOwner* const owner = std::exchange(owner_, nullptr)) owner->routines_.erase(place_);
}

void StepRoutine::State::DestroyFrame() {
    if (frame_) frame_.destroy();
    frame_ = nullptr;
    // Continues outwards through the chain that Stop built, innermost frame first.
    if (const auto outer = std::exchange(outerToDestroy_, nullptr)) outer->DestroyFrame();
}

bool StepRoutine::HasEnded() const noexcept {
    return state_ == nullptr || state_->HasEnded();
}

void StepRoutine::Stop() {
    if (state_ != nullptr) state_->Stop();
}

bool StepRoutine::Advance() {
    // The step may destroy this object.
    const std::shared_ptr<State> state = state_;
    return state != nullptr && state->Advance();
}

const Yielded& StepRoutine::Current() const noexcept {
    static const auto& nothing = *new Yielded();
    return state_ != nullptr ? state_->Current() : nothing;
}

bool StepRoutine::HasStarted() const noexcept {
    return state_ != nullptr && state_->HasStarted();
}

void StepRoutine::Start(RoutineOwner& owner, const std::shared_ptr<LoopState>& loop) {
    state_->Start(owner, loop);
}

WaitQueue& StepRoutine::Waits() const noexcept {
    return state_->Waits();
}

StepRoutine StepRoutine::promise_type::Bind(std::coroutine_handle<> frame) {
    const auto state = std::make_shared<State>(frame);
    // A plain pointer, since a shared one would make the state and its frame keep each other
    // alive.
    state_ = state.get();
    return StepRoutine(state);
}

void StepRoutine::promise_type::unhandled_exception() noexcept {
    state_->SetFailure(std::current_exception());
}

StepRoutine::promise_type::StepEnd StepRoutine::promise_type::Yield(Yielded value) {
    state_->SetCurrent(std::move(value));
    return StepEnd(*state_);
}

// Runs when the coroutine is resumed, so the error appears at its co_yield and can be caught
// there.
void StepRoutine::promise_type::StepEnd::await_resume() const {
    routine_.ThrowWaitError();
}

}  // namespace Engine
