#include "framework/core/threading/ThreadPool.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <mutex>
#include <system_error>
#include <thread>

namespace Varnis::ThreadPool {

namespace {

using Clock = std::chrono::steady_clock;

constexpr int kMostThreads = 32;

class Workers {
public:
    void Add(Clock::time_point due, std::function<void()> action) {
        const std::scoped_lock lock(lock_);
        work_.emplace(due, std::move(action));
        CallAThread();
    }

private:
    // Whenever work is left, somebody has to wait for it or take it: an idle thread or a new one.
    void CallAThread() {
        if (idle_ > 0) {
            changed_.notify_one();
        } else if (threads_ < kMostThreads) {
            try {
                std::thread([this] { Run(); }).detach();
                ++threads_;
            } catch (const std::system_error&) {
                // The others will do it.
                if (threads_ == 0) throw;
            }
        }
    }

    void Run() {
        std::unique_lock lock(lock_);
        while (true) {
            if (work_.empty()) {
                ++idle_;
                changed_.wait(lock);
                --idle_;
            } else if (const Clock::time_point due = work_.begin()->first; due > Clock::now()) {
                ++idle_;
                changed_.wait_until(lock, due);
                --idle_;
            } else {
                auto first = work_.extract(work_.begin());
                if (!work_.empty()) CallAThread();
                lock.unlock();
                Call(std::move(first.mapped()));
                lock.lock();
            }
        }
    }

    static void Call(const std::function<void()> action) noexcept {
        try {
            action();
        } catch (...) {
            ReportTaskFailure(std::current_exception());
        }
    }

    std::mutex lock_;
    std::condition_variable changed_;
    std::multimap<Clock::time_point, std::function<void()>> work_;  // by the time at which it falls due
    int threads_ = 0;
    int idle_ = 0;
};

Workers& Shared() {
    static auto& shared = *new Workers();
    return shared;
}

void RepeatAt(Clock::time_point due, std::chrono::milliseconds period, std::function<bool()> tick) {
    Shared().Add(due, [due, period, tick = std::move(tick)]() mutable {
        if (!tick() || period.count() < 1) return;
        // Calls that were missed are not made up for.
        RepeatAt(std::max(due + period, Clock::now()), period, std::move(tick));
    });
}

}  // namespace

void Post(std::function<void()> action, std::chrono::milliseconds delay) {
    Shared().Add(Clock::now() + delay, std::move(action));
}

void Repeat(std::function<bool()> tick, std::chrono::milliseconds delay, std::chrono::milliseconds period) {
    RepeatAt(Clock::now() + delay, period, std::move(tick));
}

}  // namespace Varnis::ThreadPool
