#include "platform/lockstep/run/InputClock.h"

#include <algorithm>
#include <utility>

namespace Lockstep {
namespace {

// After a long pause, the clock makes up for this much time only.
constexpr std::chrono::seconds MostAtOnce{1};
// How much the clock may change its speed, as a share of the normal one.
constexpr double MostFaster = 0.1;
constexpr double MostSlower = 0.03;
// In percent. How many inputs may arrive after their tick is due: the room waits a moment for them.
constexpr std::size_t LatePercent = 3;

}  // namespace

void InputClock::Begin(int tick, int ticksPerSecond, bool hasLead) {
    *this = {};
    tick_ = tick;
    ticksPerSecond_ = ticksPerSecond;
    length_ = TickLength(ticksPerSecond);
    hasLead_ = hasLead;
}

void InputClock::Pass(std::chrono::nanoseconds elapsed) noexcept {
    const Time own(static_cast<Time::rep>(static_cast<double>(elapsed.count()) * rate_));
    ahead_ += own - elapsed;
    const Time clock = clock_ + own;
    clock_ = std::min<Time>(clock, MostAtOnce);
    ahead_ -= clock - clock_;
}

std::optional<int> InputClock::Next(int newest) noexcept {
    if (clock_ < length_) return std::nullopt;
    clock_ -= length_;
    if (!hasLead_) return tick_ = newest + 1;
    // After a long frame, inputs for ticks that have arrived already are no longer needed.
    for (; clock_ >= length_ && tick_ < newest; clock_ -= length_) ++tick_;
    if (tick_ < newest) CatchUp(newest);
    if (tick_ - newest >= MostSecondsAhead * ticksPerSecond_ - 1) {
        ahead_ -= length_;
        return std::nullopt;
    }
    ++tick_;
    sent_[static_cast<std::size_t>(tick_) % sent_.size()] = {tick_, ahead_};
    return tick_;
}

void InputClock::CatchUp(int newest) noexcept {
    if (arrivalCount_ > 0) JumpInTime();
    if (tick_ < newest) {
        // The delay of the connection has changed, so earlier arrivals tell nothing.
        JumpTo(newest);
        hasJumped_ = false;
        arrivalCount_ = 0;
    }
    rate_ = 1;
    firstToTell_ = tick_ + 1;
}

void InputClock::JumpTo(int tick) noexcept {
    ahead_ += length_ * (tick - tick_);
    tick_ = tick;
}

void InputClock::JumpInTime() noexcept {
    const Time late = -Early();
    if (late > Time(0)) JumpTo(tick_ + static_cast<int>(std::min<Time>(late, MostAtOnce) / length_) + 1);
}

void InputClock::OnArrival(const InputArrival& arrival) noexcept {
    const Sent& sent = sent_[static_cast<std::size_t>(arrival.Tick) % sent_.size()];
    if (!hasLead_ || arrival.Tick < firstToTell_ || sent.Tick != arrival.Tick) return;
    arrivals_[arrivalCount_++ % arrivals_.size()] = std::chrono::microseconds(arrival.Early) - sent.Ahead;
    if (!std::exchange(hasJumped_, true)) return JumpInTime();
    // At this rate, the lead would be right after one second.
    const double early = std::chrono::duration<double>(Early()).count();
    const double tooMuch = early - std::chrono::duration<double>(length_).count() / 2;
    rate_ = early < 0 ? 1 + std::min(-early, MostFaster) : 1 - std::clamp(tooMuch, 0.0, MostSlower);
}

InputClock::Time InputClock::Early() const noexcept {
    std::array<Time, std::tuple_size_v<decltype(arrivals_)>> sorted = arrivals_;
    const std::size_t count = std::min(arrivalCount_, sorted.size());
    const std::size_t late = count * LatePercent / 100;
    std::nth_element(sorted.begin(), sorted.begin() + late, sorted.begin() + count);
    return sorted[late] + ahead_;
}

}  // namespace Lockstep
