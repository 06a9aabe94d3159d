#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>
#include <utility>

namespace Gate::Server {

// The processor time that this thread has used so far.
inline std::chrono::duration<double> WorkOfThisThread() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

// At its end, tells `pay` the processor time that this thread has used since its begin, also after an error.
template <class Pay>
class [[nodiscard]] Bill {
public:
    explicit Bill(Pay pay) : pay_(std::move(pay)) {}
    ~Bill() { pay_(WorkOfThisThread() - begun_); }
    Bill(const Bill&) = delete;
    Bill& operator=(const Bill&) = delete;

private:
    const Pay pay_;
    const std::chrono::duration<double> begun_ = WorkOfThisThread();
};

// Limits how much of something a client may use: `atOnce` at first, and `perSecond` comes back each second. A
// client that has spent more has to wait until FreeAt.
class Budget {
public:
    using Clock = std::chrono::steady_clock;

    constexpr Budget(double atOnce, double perSecond) : atOnce_(atOnce), perSecond_(perSecond) {}

    void Spend(double amount, Clock::time_point now = Clock::now()) {
        spent_ = Spent(now) + amount;
        last_ = now;
    }
    // The moment from which more may be spent.
    Clock::time_point FreeAt() const {
        const std::chrono::duration<double> wait(std::max(0.0, spent_ - atOnce_) / perSecond_);
        return last_ + std::chrono::duration_cast<Clock::duration>(wait);
    }
    // Whether more may be spent now.
    bool IsFree() const { return FreeAt() <= Clock::now(); }
    // True when everything that was spent has come back.
    bool IsWhole(Clock::time_point now = Clock::now()) const { return Spent(now) == 0; }

private:
    double Spent(Clock::time_point now) const {
        return std::max(0.0, spent_ - std::chrono::duration<double>(now - last_).count() * perSecond_);
    }

    double atOnce_;
    double perSecond_;
    double spent_ = 0;
    Clock::time_point last_{};
};

// For packages of any kind. Heartbeats count, too, since they cost as much as other quick answers.
inline constexpr Budget kPackages(1000, 200);

}  // namespace Gate::Server
