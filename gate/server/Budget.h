#pragma once

#include <algorithm>
#include <chrono>
#include <ctime>

namespace Gate::Server {

// Whatever else the machine does.
inline std::chrono::duration<double> WorkOfThisThread() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec);
}

// So much at once, and so much a second for ever. Whoever spends more has to wait until he has made up for
// it.
class Budget {
public:
    using Clock = std::chrono::steady_clock;

    constexpr Budget(double atOnce, double perSecond) : atOnce_(atOnce), perSecond_(perSecond) {}

    void Spend(double amount, Clock::time_point now = Clock::now()) {
        spent_ = Spent(now) + amount;
        last_ = now;
    }
    // When he may go on.
    Clock::time_point FreeAt() const {
        const std::chrono::duration<double> wait(std::max(0.0, spent_ - atOnce_) / perSecond_);
        return last_ + std::chrono::duration_cast<Clock::duration>(wait);
    }
    // As if nothing had ever been spent.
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

}  // namespace Gate::Server
