#pragma once

#include <atomic>
#include <chrono>
#include <coroutine>
#include <cstdint>
#include <exception>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

// What stands behind a Task, for those who build waits of their own.
namespace Varnis::Detail {

// Somebody who waits for a task. Exactly one of the two calls ends the wait.
class TaskWaiter {
public:
    // The task is completed.
    virtual void Run() noexcept = 0;
    // The task will never be completed: gives the memory back.
    virtual void Drop() noexcept = 0;

    TaskWaiter* Next = nullptr;
    // The wait ends on the main thread, either way.
    bool OnMainThread = false;

protected:
    ~TaskWaiter() = default;
};

enum class TaskPhase : std::uint8_t {
    Running,
    Completed,
    Abandoned,  // whoever would have completed it is gone
};

// What a task's holders and its producers share, but for the result. Any thread may use it.
class TaskState {
public:
    TaskState() = default;
    TaskState(const TaskState&) = delete;
    TaskState& operator=(const TaskState&) = delete;
    // Reports a failure that nobody has seen.
    virtual ~TaskState();

    TaskPhase Phase() const noexcept { return phase_.load(std::memory_order_acquire); }
    bool IsCompleted() const noexcept { return Phase() == TaskPhase::Completed; }

    // Of a completed task. Null when it succeeded or was cancelled.
    const std::exception_ptr& Failure() const noexcept { return failure_; }
    bool IsCanceled() const noexcept { return canceled_; }
    void MarkSeen() noexcept { seen_.store(true, std::memory_order_relaxed); }

    // False when the task is completed and the wait may end on this thread: then the caller goes on at once.
    bool Add(TaskWaiter* waiter) noexcept;

    // The first claim wins; only its owner may store an outcome and call Finish.
    bool TryClaim() noexcept { return !claimed_.exchange(true, std::memory_order_acq_rel); }
    void StoreFailure(std::exception_ptr failure) noexcept { failure_ = std::move(failure); }
    void StoreCanceled() noexcept { canceled_ = true; }
    // Ends the waits in the order in which they began. Lets go of the state before it does.
    static void Finish(std::shared_ptr<TaskState> state) noexcept;

    // Those who can complete the task. When the last one goes without a claim, the task is abandoned.
    void AddProducer() noexcept { producers_.fetch_add(1, std::memory_order_relaxed); }
    void RemoveProducer() noexcept;

    // What the task's own code waits for: the main thread, or another task, which outlives the wait.
    void SetWait(bool needsMainThread, const TaskState* awaited) noexcept;

    // Blocks until the task is completed; false after `limit`. Raises InvalidOperationException when that can
    // never be: nobody is left to complete it, or the main thread would wait for itself.
    bool Wait(std::optional<std::chrono::milliseconds> limit) const;

private:
    // Gives those who wait, in the order in which they came. From now on there are no others.
    TaskWaiter* End(TaskPhase phase) noexcept;
    bool IsBehindMainThread() const noexcept;

    std::atomic<TaskPhase> phase_{TaskPhase::Running};
    std::atomic<bool> claimed_{false};
    std::atomic<bool> seen_{false};
    std::atomic<bool> needsMainThread_{false};
    bool canceled_ = false;
    std::exception_ptr failure_;
    std::atomic<std::int32_t> producers_{0};
    std::atomic<TaskWaiter*> waiters_{nullptr};  // the newest first
    const TaskState* awaited_ = nullptr;         // under the lock of those who block
};

// The part of a coroutine's promise that its waits speak to.
class TaskPromiseBase {
public:
    TaskState& State() const noexcept { return *state_; }

protected:
    std::shared_ptr<TaskState> state_;
};

// Part of every awaiter: tells the waiting coroutine's own task what the wait depends on, for as long as it
// lasts. So the main thread can refuse to block for a task that needs it.
class WaitNote {
public:
    WaitNote() = default;
    WaitNote(const WaitNote&) = delete;
    WaitNote& operator=(const WaitNote&) = delete;
    ~WaitNote() { End(); }

    // Called before the wait can end.
    template <class Promise>
    void Begin(std::coroutine_handle<Promise> waiting, bool needsMainThread,
               const TaskState* awaited = nullptr) noexcept {
        if constexpr (std::is_base_of_v<TaskPromiseBase, Promise>) {
            waiting_ = &waiting.promise().State();
            waiting_->SetWait(needsMainThread, needsMainThread ? nullptr : awaited);
        }
    }
    void End() noexcept {
        if (waiting_ != nullptr) std::exchange(waiting_, nullptr)->SetWait(false, nullptr);
    }

private:
    TaskState* waiting_ = nullptr;
};

bool IsMainThread() noexcept;

}  // namespace Varnis::Detail
