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

// What to call: an action once, or a tick until it returns false.
struct Work {
    std::function<void()> action;
    std::function<bool()> tick;
    std::chrono::milliseconds period{};
};

// One idle thread waits for the next timer, the others for work that is due. So a timer wakes only one.
class Workers {
public:
    void Add(std::chrono::milliseconds delay, Work added) {
        const std::scoped_lock lock(lock_);
        const auto place = work_.emplace(Clock::now() + delay, std::move(added));
        if (delay.count() <= 0 || !isWatched_)
            CallAThread();
        else if (place == work_.begin())
            timer_.notify_one();
    }

private:
    using Queue = std::multimap<Clock::time_point, Work>;  // by the time at which it falls due

    // Whenever work is left, a thread has to wait for it or take it: an idle one or a new one.
    void CallAThread() {
        if (idle_ > 0) {
            changed_.notify_one();
        } else if (isWatched_) {
            timer_.notify_one();
        } else if (threads_ < kMostThreads) {
            try {
                std::thread([this] { Run(); }).detach();
                ++threads_;
            } catch (const std::system_error&) {
                // The threads that exist already will do the work.
                if (threads_ == 0) throw;
            }
        }
    }

    void Run() {
        std::unique_lock lock(lock_);
        while (true) {
            const Clock::time_point now = Clock::now();
            const Clock::time_point due = work_.empty() ? Clock::time_point::max() : work_.begin()->first;
            if (due <= now) {
                auto first = work_.extract(work_.begin());
                if (!work_.empty() && (work_.begin()->first <= now || !isWatched_)) CallAThread();
                lock.unlock();
                const bool isLeft = Call(first.mapped());
                // Destroyed outside the lock, because what the work holds may add other work then.
                if (!isLeft) first = {};
                lock.lock();
                if (isLeft) AddAgain(std::move(first));
            } else if (!work_.empty() && !isWatched_) {
                isWatched_ = true;
                timer_.wait_until(lock, due);
                isWatched_ = false;
            } else {
                ++idle_;
                changed_.wait(lock);
                --idle_;
            }
        }
    }

    void AddAgain(Queue::node_type work) {
        // Calls that were missed are not made up for.
        work.key() = std::max(work.key() + work.mapped().period, Clock::now());
        if (work_.insert(std::move(work)) == work_.begin()) timer_.notify_one();
    }

    // Whether there are more calls to come.
    static bool Call(const Work& work) noexcept {
        try {
            if (work.tick) return work.tick() && work.period.count() >= 1;
            work.action();
        } catch (...) {
            ReportTaskFailure(std::current_exception());
        }
        return false;
    }

    std::mutex lock_;
    std::condition_variable changed_;
    std::condition_variable timer_;
    Queue work_;
    int threads_ = 0;
    int idle_ = 0;
    // Whether a thread waits for the first timer.
    bool isWatched_ = false;
};

Workers& Shared() {
    static auto& shared = *new Workers();
    return shared;
}

}  // namespace

void Post(std::function<void()> action, std::chrono::milliseconds delay) {
    Shared().Add(delay, {.action = std::move(action)});
}

void Repeat(std::function<bool()> tick, std::chrono::milliseconds delay, std::chrono::milliseconds period) {
    Shared().Add(delay, {.tick = std::move(tick), .period = period});
}

}  // namespace Varnis::ThreadPool
