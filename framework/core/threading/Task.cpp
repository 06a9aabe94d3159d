#include "framework/core/threading/Task.h"

#include <condition_variable>
#include <mutex>

#include "framework/core/base/ExceptionExt.h"
#include "framework/core/threading/MainThread.h"

namespace Varnis {

namespace {

struct FailureHandler {
    std::mutex lock;
    std::function<void(std::exception_ptr)> handler;
};

FailureHandler& SharedHandler() {
    static auto& shared = *new FailureHandler();
    return shared;
}

// Threads that block on any task. They are few and rare, so all tasks share one place to sleep.
struct Sleepers {
    std::mutex lock;
    std::condition_variable changed;
    std::atomic<std::int32_t> count{0};
};

Sleepers& SharedSleepers() {
    static auto& shared = *new Sleepers();
    return shared;
}

// Stands at the head of the waiters of a task that has ended.
class Closed final : public Detail::TaskWaiter {
public:
    void Run() noexcept override {}
    void Drop() noexcept override {}
};
Closed closed;

Detail::TaskWaiter* Reverse(Detail::TaskWaiter* newest) noexcept {
    Detail::TaskWaiter* oldest = nullptr;
    while (newest != nullptr) {
        Detail::TaskWaiter* const next = newest->Next;
        newest->Next = oldest;
        oldest = newest;
        newest = next;
    }
    return oldest;
}

// A waiter on its way to the main thread. When the way ends before the main thread runs it, it is dropped.
class PostedWaiter {
public:
    explicit PostedWaiter(Detail::TaskWaiter* waiter) : waiter_(waiter) {}
    PostedWaiter(const PostedWaiter&) = delete;
    PostedWaiter& operator=(const PostedWaiter&) = delete;
    ~PostedWaiter() {
        if (waiter_ != nullptr) waiter_->Drop();
    }
    void Run() noexcept { std::exchange(waiter_, nullptr)->Run(); }

private:
    Detail::TaskWaiter* waiter_;
};

}  // namespace

void SetTaskFailureHandler(std::function<void(std::exception_ptr)> handler) {
    FailureHandler& shared = SharedHandler();
    const std::lock_guard guard(shared.lock);
    shared.handler = std::move(handler);
}

void ReportTaskFailure(std::exception_ptr failure) noexcept {
    try {
        FailureHandler& shared = SharedHandler();
        std::unique_lock guard(shared.lock);
        const auto handler = shared.handler;
        guard.unlock();
        if (handler) {
            handler(std::move(failure));
        } else {
            ExceptionExt::PrintStackTrace(failure);
        }
    } catch (...) {
        // A handler that fails has nobody left to tell.
    }
}

namespace Detail {

bool IsMainThread() noexcept {
    return MainThread::IsCurrent();
}

TaskState::~TaskState() {
    if (failure_ != nullptr && !seen_.load(std::memory_order_relaxed)) ReportTaskFailure(failure_);
}

bool TaskState::Add(TaskWaiter* waiter) noexcept {
    TaskWaiter* newest = waiters_.load(std::memory_order_acquire);
    do {
        if (newest == &closed) {
            if (IsCompleted()) return false;
            waiter->Drop();
            return true;
        }
        waiter->Next = newest;
    } while (!waiters_.compare_exchange_weak(newest, waiter, std::memory_order_acq_rel,
                                             std::memory_order_acquire));
    return true;
}

void TaskState::Finish(std::shared_ptr<TaskState> state) noexcept {
    state->SetPhase(TaskPhase::Completed);
    TaskWaiter* waiter = Reverse(state->waiters_.exchange(&closed, std::memory_order_acq_rel));
    state.reset();
    const bool onMainThread = waiter != nullptr && IsMainThread();
    while (waiter != nullptr) {
        TaskWaiter* const next = waiter->Next;
        if (waiter->OnMainThread && !onMainThread) {
            MainThread::Post([posted = std::make_shared<PostedWaiter>(waiter)] { posted->Run(); });
        } else {
            waiter->Run();
        }
        waiter = next;
    }
}

void TaskState::RemoveProducer() noexcept {
    if (producers_.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    if (!TryClaim()) return;
    SetPhase(TaskPhase::Abandoned);
    TaskWaiter* waiter = Reverse(waiters_.exchange(&closed, std::memory_order_acq_rel));
    while (waiter != nullptr) std::exchange(waiter, waiter->Next)->Drop();
}

void TaskState::SetNeedsMainThread(bool needs) noexcept {
    SetPhase(needs ? TaskPhase::NeedsMainThread : TaskPhase::Running);
}

void TaskState::SetPhase(TaskPhase phase) noexcept {
    phase_.store(phase);
    Sleepers& sleepers = SharedSleepers();
    if (sleepers.count.load() == 0) return;
    const std::lock_guard guard(sleepers.lock);
    sleepers.changed.notify_all();
}

bool TaskState::Wait(std::optional<std::chrono::milliseconds> limit) const {
    const bool onMainThread = IsMainThread();
    Sleepers& sleepers = SharedSleepers();
    sleepers.count.fetch_add(1);
    std::unique_lock guard(sleepers.lock);
    const auto canGoOn = [&] {
        const TaskPhase phase = phase_.load();
        return phase == TaskPhase::Completed || phase == TaskPhase::Abandoned ||
               (phase == TaskPhase::NeedsMainThread && onMainThread);
    };
    bool woken = true;
    if (limit) {
        woken = sleepers.changed.wait_for(guard, *limit, canGoOn);
    } else {
        sleepers.changed.wait(guard, canGoOn);
    }
    guard.unlock();
    sleepers.count.fetch_sub(1);
    if (!woken) return false;
    if (IsCompleted()) return true;
    throw InvalidOperationException(
        Phase() == TaskPhase::Abandoned
            ? "The task can never end: nobody is left to complete it."
            : "The main thread cannot wait for a task that needs the main thread.");
}

}  // namespace Detail

}  // namespace Varnis
