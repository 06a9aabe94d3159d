/*
 * Hands work to detached threads through one locked queue. A WorkTask is both the caller's Future
 * and the queue's entry, so a cancellation through the one is seen by the other. Execute queues
 * its task directly, while the scheduling methods let ThreadPool::Repeat queue it when it falls
 * due, so that the command still runs on these threads and not on the pool's.
 */
#include "framework/core/threading/ThreadExecutor.h"

#include <atomic>
#include <chrono>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <utility>

#include "framework/core/log/LoggerFactory.h"
#include "framework/core/threading/AtomicNumber.h"
#include "framework/core/threading/Monitor.h"
#include "framework/core/threading/ThreadPool.h"

namespace Varnis::Concurrent {

class ThreadExecutor::WorkTask : public Future {
public:
    WorkTask(std::int64_t id, std::function<void()> action) : id_(id), action_(std::move(action)) {}

    std::int64_t ID() const override { return id_; }
    // Leaves the task in the queue, where Run later skips it; a run that has begun goes on.
    bool Cancel() override { return cancelled_ = true; }
    bool IsCancelled() const override { return cancelled_; }

    void Run() const {
        if (!cancelled_) action_();
    }

private:
    const std::int64_t id_;
    const std::function<void()> action_;
    std::atomic<bool> cancelled_{false};
};

// What the threads share with the executor, which may be destroyed before they end.
class ThreadExecutor::Workers {
public:
    // The threads end when the last copy of the result is gone and all queued work is done.
    static std::shared_ptr<Workers> Start(std::int32_t count) {
        const auto workers = std::make_shared<Workers>();
        // A second ownership group for the same object: its deleter only closes the queue, and the
        // memory stays until the threads let go of `workers`. If the threads held this pointer
        // instead, the queue would never close.
        std::shared_ptr<Workers> givers(workers.get(), [workers](Workers*) { workers->Close(); });
        for (std::int32_t i = 0; i < count; ++i) {
            std::thread([workers] { workers->Run(); }).detach();
            workers->Count(1);
        }
        return givers;
    }

    Ref<WorkTask> Make(std::function<void()> action) {
        return MakeRef<WorkTask>(lastId_.IncrementAndGet(), std::move(action));
    }

    // False after Shutdown: the task will never run.
    bool Queue(Ref<WorkTask> task) {
        const std::scoped_lock lock(lock_);
        if (shutdown_) return false;
        queue_.push_back(std::move(task));
        lock_.Pulse();
        return true;
    }

    void Shutdown() {
        log_->Debug("processors shutting down ...");
        {
            // Declared before the lock, so that what the dropped actions hold is destroyed after
            // the lock is released.
            std::deque<Ref<WorkTask>> dropped;
            const std::scoped_lock lock(lock_);
            shutdown_ = true;
            dropped.swap(queue_);
            for (const Ref<WorkTask>& task : dropped) task->Cancel();
            lock_.PulseAll();
            while (threads_ > 0) lock_.Wait();
        }
        log_->Debug("processors shutdown !");
    }

private:
    void Run() noexcept {
        try {
            while (const Ref<WorkTask> task = Take()) {
                try {
                    task->Run();
                } catch (...) {
                    log_->Error(std::current_exception());
                }
            }
        } catch (...) {
            log_->Fatal(std::current_exception());
        }
        // Also reached after an error, because Shutdown waits until the count is 0.
        Count(-1);
    }

    // Null when the thread has nothing more to do.
    Ref<WorkTask> Take() {
        const std::scoped_lock lock(lock_);
        while (queue_.empty() && !shutdown_ && !closed_) lock_.Wait();
        // After Close the rest is still handed out: with two tasks left, two calls return them and
        // the third returns null.
        if (queue_.empty()) return nullptr;
        Ref<WorkTask> task = std::move(queue_.front());
        queue_.pop_front();
        return task;
    }

    void Close() {
        const std::scoped_lock lock(lock_);
        closed_ = true;
        lock_.PulseAll();
    }

    void Count(std::int32_t threads) {
        const std::scoped_lock lock(lock_);
        threads_ += threads;
        lock_.PulseAll();
    }

    const Ref<Log::Logger> log_ = Log::LoggerFactory::GetLogger("ThreadExecutor");
    AtomicLong lastId_;

    Monitor lock_;
    std::deque<Ref<WorkTask>> queue_;
    std::int32_t threads_ = 0;
    bool shutdown_ = false;
    bool closed_ = false;  // nobody can hand in work any more
};

ThreadExecutor::ThreadExecutor(std::int32_t processorCount) : workers_(Workers::Start(processorCount)) {}

Ref<Future> ThreadExecutor::Execute(std::function<void()> command) {
    const Ref<WorkTask> task = workers_->Make(std::move(command));
    workers_->Queue(task);
    return task;
}

Ref<Future> ThreadExecutor::Schedule(std::function<void()> r, std::int32_t delay) {
    // A period of -1 is below 1 ms, so Repeat makes a single call.
    return ScheduleAtFixedRate(std::move(r), delay, -1);
}

Ref<Future> ThreadExecutor::ScheduleAtFixedRate(std::function<void()> r, std::int32_t initial,
                                                std::int32_t period) {
    const Ref<WorkTask> task = workers_->Make(std::move(r));
    // The copy of `workers_` keeps the queue open while calls are still to come, even without the
    // executor. With initial 100 and period 50, the same task is queued after about 100, 150 and
    // 200 ms, until it is cancelled or Queue returns false.
    ThreadPool::Repeat([workers = workers_, task] { return !task->IsCancelled() && workers->Queue(task); },
                       std::chrono::milliseconds(initial), std::chrono::milliseconds(period));
    return task;
}

void ThreadExecutor::Shutdown() {
    workers_->Shutdown();
}

}  // namespace Varnis::Concurrent
