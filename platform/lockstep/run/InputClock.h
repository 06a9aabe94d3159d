#pragma once

#include <algorithm>
#include <array>
#include <chrono>
#include <optional>
#include <vector>

#include "platform/lockstep/run/Transport.h"

namespace Lockstep {

// Tells when a client sends its players' inputs, and for which tick.
//
// In a match with others, inputs are sent ahead of the ticks that have arrived: just early enough to reach
// the room when their tick is due. To keep this lead, the clock goes a little faster or slower. It jumps only
// at the start, and after the connection was interrupted.
class InputClock {
public:
    // `tick` is the one before the first that takes inputs. Without a lead, inputs are for the next tick that
    // arrives.
    void Begin(int tick, int ticksPerSecond, bool hasLead);

    void Pass(std::chrono::nanoseconds elapsed) noexcept;
    // The next tick whose inputs are due by now, if any. `newest` is the last tick that has arrived.
    std::optional<int> Next(int newest) noexcept;
    void OnArrival(const InputArrival& arrival) noexcept;

    // The last tick that Next gave.
    int Tick() const noexcept { return tick_; }
    // How much of the time to the next tick has passed, from 0 to 1.
    float Share() const noexcept {
        return std::min(static_cast<float>(clock_.count()) / static_cast<float>(length_.count()), 1.0f);
    }

private:
    using Time = std::chrono::nanoseconds;

    // How early inputs arrive now, without the few that are held up longest. Negative when they are late.
    Time Early() const noexcept;
    void JumpTo(int tick) noexcept;
    // Jumps ahead until the next inputs will come in time.
    void JumpInTime() noexcept;
    // Called when newer ticks have arrived than this clock has reached.
    void CatchUp(int newest) noexcept;

    Time length_{1};
    int ticksPerSecond_ = 1;
    bool hasLead_ = false;
    int tick_ = 0;
    Time clock_{0};  // since the last tick
    double rate_ = 1;

    // How far this clock has gone ahead of a steady one. Arrivals are kept without it, so that they only tell
    // how long the way takes.
    Time ahead_{0};
    struct Sent {
        int Tick = 0;
        Time Ahead{0};
    };
    std::array<Sent, 256> sent_{};
    // The newest arrivals, in a ring.
    std::array<Time, 100> arrivals_{};
    std::size_t arrivalCount_ = 0;
    int firstToTell_ = 1;  // arrivals for earlier ticks are ignored
    bool hasJumped_ = false;
};

}  // namespace Lockstep
