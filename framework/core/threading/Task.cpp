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

void WakeSleepers() noexcept {
    Sleepers& sleepers = SharedSleepers();
    if (sleepers.count.load() == 0) return;
    const std::lock_guard guard(sleepers.lock);
    sleepers.changed.notify_all();
}

// Marks a task that has ended: it then stands at the head of the task's waiters.
class Closed final : public Detail::TaskWaiter {
public:
    void Run() noexcept override {}
    void Drop() noexcept override {}
};
constinit Closed closed;

// Ends a wait on this thread. The coroutine that goes on may end other waits, and so on: a chain of thousands
// would overflow the stack. So at most `kDepth` calls are nested, and the outermost one does the rest.
template <auto End, int kDepth>
void EndHere(Detail::TaskWaiter* waiter) noexcept {
    thread_local int depth = 0;
    thread_local Detail::TaskWaiter* first = nullptr;
    thread_local Detail::TaskWaiter* last = nullptr;
    if (depth == kDepth) {
        waiter->Next = nullptr;
        (first != nullptr ? last->Next : first) = waiter;
        last = waiter;
        return;
    }
    ++depth;
    (waiter->*End)();
    while (depth == 1 && first != nullptr) {
        Detail::TaskWaiter* const next = first;
        first = next->Next;
        (next->*End)();
    }
    --depth;
}

void RunHere(Detail::TaskWaiter* waiter) noexcept {
    EndHere<&Detail::TaskWaiter::Run, 50>(waiter);
}

// One after the other: a coroutine is gone completely before the one that waited for it, since its arguments
// may refer to variables there.
void DropHere(Detail::TaskWaiter* waiter) noexcept {
    EndHere<&Detail::TaskWaiter::Drop, 1>(waiter);
}

// A waiter on its way to the main thread. If it is never run there, it is dropped.
class PostedWaiter {
public:
    explicit PostedWaiter(Detail::TaskWaiter* waiter) : waiter_(waiter) {}
    PostedWaiter(const PostedWaiter&) = delete;
    PostedWaiter& operator=(const PostedWaiter&) = delete;
    ~PostedWaiter() {
        if (waiter_ != nullptr) DropHere(waiter_);
    }
    void Run() noexcept { RunHere(std::exchange(waiter_, nullptr)); }

private:
    Detail::TaskWaiter* waiter_;
};

bool MayEndHere(const Detail::TaskWaiter* waiter) noexcept {
    return !waiter->OnMainThread || MainThread::IsCurrent();
}

void Run(Detail::TaskWaiter* waiter) noexcept {
    if (MayEndHere(waiter)) return RunHere(waiter);
    MainThread::Post([posted = std::make_shared<PostedWaiter>(waiter)] { posted->Run(); });
}

void Drop(Detail::TaskWaiter* waiter) noexcept {
    if (MayEndHere(waiter)) return DropHere(waiter);
    MainThread::Post([posted = std::make_shared<PostedWaiter>(waiter)] {});
}

void ForEach(Detail::TaskWaiter* waiter, void (*end)(Detail::TaskWaiter*) noexcept) noexcept {
    while (waiter != nullptr) end(std::exchange(waiter, waiter->Next));
}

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
        // Nobody is left to hear of an error of the handler itself.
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
            if (!IsCompleted()) {
                Drop(waiter);
            } else if (MayEndHere(waiter)) {
                return false;
            } else {
                Run(waiter);
            }
            return true;
        }
        waiter->Next = newest;
    } while (!waiters_.compare_exchange_weak(newest, waiter, std::memory_order_acq_rel,
                                             std::memory_order_acquire));
    return true;
}

TaskWaiter* TaskState::End(TaskPhase phase) noexcept {
    phase_.store(phase);
    WakeSleepers();
    TaskWaiter* newest = waiters_.exchange(&closed, std::memory_order_acq_rel);
    TaskWaiter* oldest = nullptr;
    while (newest != nullptr) {
        TaskWaiter* const next = std::exchange(newest->Next, oldest);
        oldest = std::exchange(newest, next);
    }
    return oldest;
}

void TaskState::Finish(std::shared_ptr<TaskState> state) noexcept {
    TaskWaiter* const waiters = state->End(TaskPhase::Completed);
    state.reset();
    ForEach(waiters, Run);
}

void TaskState::RemoveProducer() noexcept {
    if (producers_.fetch_sub(1, std::memory_order_acq_rel) != 1) return;
    if (TryClaim()) ForEach(End(TaskPhase::Abandoned), Drop);
}

void TaskState::SetWait(bool needsMainThread, const TaskState* awaited) noexcept {
    needsMainThread_.store(needsMainThread);
    // Only the task's own code writes awaited_, so it may read it without the lock.
    if (awaited_ != awaited) {
        const std::lock_guard guard(SharedSleepers().lock);
        awaited_ = awaited;
    }
    WakeSleepers();
}

// Called under the sleepers' lock, so that none of these tasks can be destroyed meanwhile.
bool TaskState::IsBehindMainThread() const noexcept {
    const TaskState* task = this;
    while (task != nullptr && !task->needsMainThread_.load()) task = task->awaited_;
    return task != nullptr;
}

bool TaskState::Wait(std::optional<std::chrono::milliseconds> limit) const {
    const bool onMainThread = IsMainThread();
    Sleepers& sleepers = SharedSleepers();
    sleepers.count.fetch_add(1);
    std::unique_lock guard(sleepers.lock);
    const auto isDecided = [&] {
        return phase_.load() != TaskPhase::Running || (onMainThread && IsBehindMainThread());
    };
    bool decided = true;
    if (limit) {
        decided = sleepers.changed.wait_for(guard, *limit, isDecided);
    } else {
        sleepers.changed.wait(guard, isDecided);
    }
    guard.unlock();
    sleepers.count.fetch_sub(1);
    if (!decided) return false;
    if (IsCompleted()) return true;
    throw InvalidOperationException(
        Phase() == TaskPhase::Abandoned
            ? "The task can never end: nobody is left to complete it."
            : "The main thread cannot wait for a task that needs the main thread.");
}

}  // namespace Detail

}  // namespace Varnis
