#include "tools/course/SlowHands.h"

#include "simulation/headless/BotRound.h"

namespace Tools::Course {

using Simulation::Input;

Input SlowHands::Play(const Simulation::Frame& frame, int person) {
    constexpr int second = Simulation::BotRound::TicksPerSecond;
    constexpr int reaction = 2 * second / 5;
    constexpr int moment = second / 2;  // ticks between two decisions whether to stop
    if (tick_++ % moment == 0) stops_ = chance_.Next(0, 5) == 0;
    const Input wish = player_.Play(frame, person);  // goes on looking even while standing
    late_.push_back(stops_ ? Input() : wish);
    if (static_cast<int>(late_.size()) <= reaction) return {};
    const Input input = late_.front();
    late_.pop_front();
    return input;
}

}  // namespace Tools::Course
