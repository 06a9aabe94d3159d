#pragma once

#include <deque>

#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/headless/CoursePlayer.h"

namespace Tools::Course {

// The people who run among the bots, from the one who never errs to the one who touches nothing; and those
// who try to pass without looking: one holds "ahead" and presses the jump button five times a second, one
// stands where four cells of fruit meet, and one jumps just before they open.
enum Person { Player, Middling, Newcomer, Idler, Blind, Straddler, Hopper, People };

// Plays like one of them. Those who look know the way, but some react late and sometimes stop.
class SlowHands {
public:
    explicit SlowHands(int seed, Person person = Newcomer)
        : person_(person), early_(1 + seed % MostEarly), chance_(Lockstep::FixedRandom::FromSeed(seed)) {}

    Simulation::Input Play(const Simulation::Frame& frame, int person);

private:
    Simulation::Input Wish(const Simulation::Frame& frame, int person);

    static constexpr int MostEarly = 10;

    const Person person_;
    const int early_;  // how many ticks before the cells open the Hopper jumps
    Simulation::CoursePlayer player_;
    Lockstep::FixedRandom chance_;
    std::deque<Simulation::Input> late_;
    int tick_ = 0;
    bool stops_ = false;
};

}  // namespace Tools::Course
