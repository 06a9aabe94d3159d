#pragma once

#include <array>
#include <deque>

#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/headless/CoursePlayer.h"

namespace Tools::Course {

// The people who run among the bots, from the one who never errs to the one who touches nothing; and those
// who try to pass without looking: one holds "ahead" and presses the jump button five times a second, one
// stands where four cells of fruit meet, and one jumps just before they open. Jumpers know the way, and press
// the jump button all the time, each at another pace.
enum Person { Player, Middling, Newcomer, Idler, Blind, Straddler, Hopper, Jumper, People };

// Plays like one of them. Those who look know the way, but some react late and sometimes stop.
class SlowHands {
public:
    explicit SlowHands(int seed, Person person = Newcomer)
        : person_(person),
          early_(1 + seed % MostEarly),
          pace_(Paces[static_cast<std::size_t>(seed) % Paces.size()]),
          chance_(Lockstep::FixedRandom::FromSeed(seed)) {}

    Simulation::Input Play(const Simulation::Frame& frame, int person);

private:
    Simulation::Input Wish(const Simulation::Frame& frame, int person);

    static constexpr int MostEarly = 10;
    static constexpr std::array Paces = {2, 15, 30, 60};  // ticks

    const Person person_;
    const int early_;  // how many ticks before the cells open the Hopper jumps
    const int pace_;   // how many ticks after one press the Jumper presses again
    Simulation::CoursePlayer player_;
    Lockstep::FixedRandom chance_;
    std::deque<Simulation::Input> late_;
    int tick_ = 0;
    bool stops_ = false;
};

}  // namespace Tools::Course
