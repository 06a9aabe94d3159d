#include "tools/course/SlowHands.h"

#include <array>

#include "simulation/headless/BotRound.h"

namespace Tools::Course {

using Simulation::Input;

namespace {

struct Habits {
    int Late = 0;   // ticks until the person reacts
    int Stops = 0;  // one of so many half seconds he stands still; 0 for none
};
constexpr std::array<Habits, People> HabitsOf = {{{0, 0}, {8, 10}, {12, 5}, {0, 1}}};

}  // namespace

Input SlowHands::Play(const Simulation::Frame& frame, int person) {
    const Habits& habits = HabitsOf[person_];
    constexpr int moment = Simulation::BotRound::TicksPerSecond / 2;
    if (tick_++ % moment == 0) stops_ = habits.Stops > 0 && chance_.Next(0, habits.Stops) == 0;
    const Input wish = player_.Play(frame, person);  // goes on looking even while standing
    late_.push_back(stops_ ? Input() : wish);
    if (static_cast<int>(late_.size()) <= habits.Late) return {};
    const Input input = late_.front();
    late_.pop_front();
    return input;
}

}  // namespace Tools::Course
