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

// The state behind a Task, for code that builds waits of its own.
namespace Varnis::Detail {

// One wait for a task, such as that of a coroutine. Exactly one call, of Run or of Drop, ends it.
class TaskWaiter {
public:
    // The task is completed.
    virtual void Run() noexcept = 0;
    // The task will never be completed: frees the memory of the waiter.
    virtual void Drop() noexcept = 0;

    TaskWaiter* Next = nullptr;
    // Run or Drop has to happen on the main thread.
    bool OnMainThread = false;

protected:
    ~TaskWaiter() = default;
};

enum class TaskPhase : std::uint8_t {
    Running,
    Completed,
    Abandoned,  // all sources that could have completed it are gone
};

// What the handles and the sources of a task share, but for the result. Any thread may use it.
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
    // Ends the waits in the order in which they began. Releases `state` first.
    static void Finish(std::shared_ptr<TaskState> state) noexcept;

    // Count the sources that can complete the task. When the last one is removed without a claim, the task is
    // abandoned.
    void AddProducer() noexcept { producers_.fetch_add(1, std::memory_order_relaxed); }
    void RemoveProducer() noexcept;

    // What the task's own code waits for: the main thread, or another task, which outlives the wait.
    void SetWait(bool needsMainThread, const TaskState* awaited) noexcept;

    // Blocks until the task is completed; false after `limit`. Raises InvalidOperationException when that can
    // never be: nobody is left to complete it, or the main thread would wait for itself.
    bool Wait(std::optional<std::chrono::milliseconds> limit) const;

private:
    // Returns the waiters in the order in which they came. From now on no other can be added.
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
    const TaskState* awaited_ = nullptr;         // written under the lock of the threads that block, see Wait
};

// The part of a coroutine's promise that awaiters use.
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

// The wait of a coroutine for the end of a task of any type, which has to outlive it.
class EndAwaiter : public TaskWaiter {
public:
    explicit EndAwaiter(TaskState* awaited, bool toMainThread = false) noexcept : awaited_(awaited) {
        OnMainThread = toMainThread;
    }

    bool await_ready() const noexcept { return awaited_->IsCompleted() && (!OnMainThread || IsMainThread()); }

    template <class Promise>
    bool await_suspend(std::coroutine_handle<Promise> waiting) noexcept {
        waiting_ = waiting;
        OnMainThread = OnMainThread || IsMainThread();
        note_.Begin(waiting, OnMainThread, awaited_);
        // From here on another thread may already have ended the wait, and this object with it.
        return awaited_->Add(this);
    }

    void await_resume() noexcept { note_.End(); }

    void Run() noexcept final { waiting_.resume(); }
    void Drop() noexcept final {
        note_.End();  // the awaited task may end with the awaiter
        waiting_.destroy();
    }

private:
    TaskState* const awaited_;
    std::coroutine_handle<> waiting_;
    WaitNote note_;
};

}  // namespace Varnis::Detail
