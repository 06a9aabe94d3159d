#pragma once

#include <array>
#include <atomic>
#include <chrono>
#include <limits>
#include <new>
#include <sys/mman.h>
#include <thread>

#include "framework/core/util/Clock.h"

namespace Quen {

// The time of a match between several processes. It takes its next step when each process has done the last
// one: on a busy machine the whole match takes longer, and no process falls behind. Processes that are forked
// from the owner of the clock share it.
class SharedClock {
public:
    using Time = std::chrono::nanoseconds;

    // The clock runs at most `speed` times as fast as a real one.
    explicit SharedClock(int speed) : speed_(speed), shared_(*new (SharedMemory(sizeof(Shared))) Shared) {
        LeaveAll();
    }
    ~SharedClock() { munmap(&shared_, sizeof(Shared)); }
    SharedClock(const SharedClock&) = delete;
    SharedClock& operator=(const SharedClock&) = delete;

    Time Now() const noexcept { return Time(shared_.Now.load()); }

    // Memory that this process shares with all that it forks afterwards. It is never freed.
    static void* SharedMemory(std::size_t size) {
        void* const memory = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
        if (memory == MAP_FAILED) throw std::bad_alloc();
        return memory;
    }

    // Makes CUtils::TickTimeMS of this process follow the clock, which has to outlive all who ask for it.
    void KeepTicks() const {
        static const SharedClock* ticks = nullptr;
        ticks = this;
        Varnis::CUtils::SetTickClock([]() -> std::int64_t {
            return std::chrono::duration_cast<std::chrono::milliseconds>(ticks->Now()).count();
        });
    }

    // ---- For those who take part, each with a number of its own

    // Tells that this process has done all that is due by now, and waits for the next step. Returns how long
    // that step is.
    Time Next(int number) noexcept {
        const Time done = Now();
        Mark(number, done);
        while (Now() == done) std::this_thread::sleep_for(std::chrono::microseconds(200));
        return Now() - done;
    }
    // The same without waiting, for processes that cannot wait. Returns the time.
    Time Look(int number) noexcept {
        const Time now = Now();
        Mark(number, now);
        return now;
    }
    void Leave(int number) noexcept { Mark(number, Time::max()); }

    // ---- For the one who leads them

    // Call it before other processes take part.
    void LeaveAll() noexcept {
        for (auto& done : shared_.Done) done = Time::max().count();
    }

    static constexpr std::chrono::milliseconds Step{66};
    // Takes a step if all processes are ready for it.
    bool Update() noexcept {
        const auto real = std::chrono::steady_clock::now();
        if (real < next_) return false;
        const Time now = Now();
        for (const std::atomic<Time::rep>& done : shared_.Done)
            if (done.load() < now.count()) return false;
        next_ = real + Step / speed_;
        shared_.Now = (now + Step).count();
        return true;
    }

private:
    struct Shared {
        std::atomic<Time::rep> Now{1};
        std::array<std::atomic<Time::rep>, 8> Done;
    };
    static_assert(std::atomic<Time::rep>::is_always_lock_free);

    void Mark(int number, Time done) noexcept {
        shared_.Done[static_cast<std::size_t>(number)] = done.count();
    }

    const int speed_;
    Shared& shared_;
    std::chrono::steady_clock::time_point next_;
};

}  // namespace Quen
