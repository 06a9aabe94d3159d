#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <optional>
#include <vector>

#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// Tells when a client says what its players do in which tick.
//
// In a match with others that is ahead of the ticks that have arrived: just so far that the inputs are there
// when their tick is due, as the way takes. It steers by going a little faster or slower. Only at the start,
// and after the way was cut, it jumps.
class InputClock {
public:
    // The tick before the first one. Without a lead, each input is for the next tick that arrives.
    void Begin(int tick, int ticksPerSecond, bool hasLead);

    void Pass(std::chrono::nanoseconds elapsed) noexcept;
    // The next tick that wants inputs by now. `newest` is the last one that has arrived.
    std::optional<int> Next(int newest) noexcept;
    void OnArrival(const InputArrival& arrival) noexcept;

    // The last one that Next gave.
    int Tick() const noexcept { return tick_; }
    // How much of the time to the next one has passed, from 0 to 1.
    float Share() const noexcept {
        return std::min(static_cast<float>(clock_.count()) / static_cast<float>(length_.count()), 1.0f);
    }

private:
    using Time = std::chrono::nanoseconds;

    // By how much inputs come early now, apart from the few that the way holds up longest.
    Time Early() const noexcept;
    void JumpTo(int tick) noexcept;
    // So far that the next inputs come in time.
    void JumpInTime() noexcept;
    // When the ticks have gone past this clock.
    void CatchUp(int newest) noexcept;

    Time length_{1};
    int ticksPerSecond_ = 1;
    bool hasLead_ = false;
    int tick_ = 0;
    Time clock_{0};  // since the last tick
    double rate_ = 1;

    // How far this clock went ahead of a steady one. What is known of the way is kept apart from it.
    Time ahead_{0};
    struct Sent {
        int Tick = 0;
        Time Ahead{0};
    };
    std::array<Sent, 256> sent_{};
    // Newest arrivals, in a ring.
    std::array<Time, 100> arrivals_{};
    std::size_t arrivalCount_ = 0;
    int firstToTell_ = 1;  // the tick from which on arrivals tell how the way is now
    bool hasJumped_ = false;
};

}  // namespace Lockstep
