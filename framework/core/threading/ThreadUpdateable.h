#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

#include "base/events/Event.h"
#include "framework/core/base/ExceptionExt.h"

namespace Varnis {

// A thread that calls its listeners in a loop of fixed length and tells them how many milliseconds have
// passed. All of them also receive the state that the constructor was given.
//
//     ThreadUpdateable<Ref<Server>> loop(server);
//     loop.OnUpdate.Add([](const Ref<Server>& server, std::int32_t ms) { server->Update(ms); });
//     loop.Start();
//
// Listeners are added while the thread does not run, and are gone when it ends: the next Start needs new
// ones. The destructor stops the thread.
template <class T>
class ThreadUpdateable {
    struct Loop;
    // Shared with the thread, because a listener may release the last reference to this object.
    const std::shared_ptr<Loop> loop_;

public:
    explicit ThreadUpdateable(T state) : loop_(std::make_shared<Loop>(std::move(state))) {}
    ThreadUpdateable(const ThreadUpdateable&) = delete;
    ThreadUpdateable& operator=(const ThreadUpdateable&) = delete;
    ~ThreadUpdateable() {
        loop_->Running = 0;
        if (loop_->IsCurrent()) {
            thread_.detach();
        } else {
            Join();
        }
    }

    // Raised once when the thread begins.
    Event<const T&>& OnStart = loop_->OnStart;
    // Raised in every cycle, with the milliseconds since the previous one; 0 at the beginning.
    Event<const T&, std::int32_t>& OnUpdate = loop_->OnUpdate;
    // Raised once before the thread ends.
    Event<const T&>& OnStop = loop_->OnStop;
    // Raised when one of the other listeners throws; the loop goes on. If a listener of OnError throws, that
    // is logged and ends the thread; IsRunning stays true until Stop.
    Event<const T&, const std::exception_ptr&>& OnError = loop_->OnError;

    bool IsRunning() const noexcept { return loop_->Running > 0; }

    // The length of a cycle in milliseconds; 30 at first. A cycle that takes longer is followed by the next
    // at once. A change takes effect in the next cycle at the latest.
    std::int32_t FixedUpdateIntervalMS() const noexcept { return loop_->FixedUpdateIntervalMS; }
    void SetFixedUpdateIntervalMS(std::int32_t interval) noexcept { loop_->FixedUpdateIntervalMS = interval; }

    // How many milliseconds the listeners took in the last cycle.
    std::int32_t LastUsedTimeMS() const noexcept { return loop_->LastUsedTimeMS; }

    // Starts the thread; false when it runs already. Listeners must not call this.
    bool Start() {
        const std::scoped_lock lock(changing_);
        if (IsRunning()) return false;
        // A thread that stopped itself may still be in its last cycle.
        Join();
        loop_->LastUsedTimeMS = 0;
        loop_->Running = 1;
        thread_ = std::thread([loop = loop_] { loop->Run(); });
        return true;
    }

    // Stops the thread and waits until it has ended; false when it does not run. When a listener calls this,
    // there is no wait, and the current cycle is the last.
    bool Stop() {
        if (loop_->IsCurrent()) return loop_->Running.exchange(0) == 1;
        const std::scoped_lock lock(changing_);
        if (loop_->Running.exchange(0) != 1) return false;
        Join();
        return true;
    }

private:
    void Join() {
        if (thread_.joinable()) thread_.join();
    }

    std::mutex changing_;
    std::thread thread_;
};

template <class T>
struct ThreadUpdateable<T>::Loop {
    explicit Loop(T state) : State(std::move(state)) {}

    const T State;
    Event<const T&> OnStart;
    Event<const T&> OnStop;
    Event<const T&, std::int32_t> OnUpdate;
    Event<const T&, const std::exception_ptr&> OnError;

    std::atomic<std::int32_t> Running{0};
    std::atomic<std::int32_t> FixedUpdateIntervalMS{30};
    std::atomic<std::int32_t> LastUsedTimeMS{0};
    std::atomic<std::thread::id> Thread{};

    bool IsCurrent() const noexcept { return Thread == std::this_thread::get_id(); }

    void Run() noexcept {
        Thread = std::this_thread::get_id();
        try {
            Raise(OnStart);
            RunCycles();
            Raise(OnStop);
        } catch (...) {
            ExceptionExt::PrintStackTrace(std::current_exception());
        }
        OnStart.Clear();
        OnStop.Clear();
        OnUpdate.Clear();
        OnError.Clear();
        Thread = std::thread::id();
    }

    void RunCycles() {
        using Clock = std::chrono::steady_clock;
        const Clock::time_point start = Clock::now();
        const auto readClock = [start] {
            return std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - start).count();
        };
        std::int64_t lastUpdateTime = 0;  // 0 is no reading yet
        while (Running > 0) {
            const std::int64_t now = readClock();
            if (lastUpdateTime == 0) lastUpdateTime = now;
            const auto interval = static_cast<std::int32_t>(now - lastUpdateTime);
            lastUpdateTime = now;
            std::exception_ptr end;
            try {
                Raise(OnUpdate, interval);
            } catch (...) {
                end = std::current_exception();
            }
            LastUsedTimeMS = static_cast<std::int32_t>(readClock() - now);
            const std::int32_t sleepTime = FixedUpdateIntervalMS - LastUsedTimeMS;
            if (sleepTime > 0) std::this_thread::sleep_for(std::chrono::milliseconds(sleepTime));
            if (end) std::rethrow_exception(end);
        }
    }

    template <class... Args>
    void Raise(const Event<const T&, Args...>& event, Args... args) const {
        try {
            event(State, args...);
        } catch (...) {
            OnError(State, std::current_exception());
        }
    }
};

}  // namespace Varnis
