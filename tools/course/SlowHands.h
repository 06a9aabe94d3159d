#pragma once

#include <deque>

#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/headless/CoursePlayer.h"

namespace Tools::Course {

// The people who run among the bots, from the one who never errs to the one who touches nothing.
enum Person { Player, Middling, Newcomer, Idler, People };

// Plays like one of them. All know the way, but some react late and sometimes stop, and one never begins.
class SlowHands {
public:
    explicit SlowHands(int seed, Person person = Newcomer)
        : person_(person), chance_(Lockstep::FixedRandom::FromSeed(seed)) {}

    Simulation::Input Play(const Simulation::Frame& frame, int person);

private:
    const Person person_;
    Simulation::CoursePlayer player_;
    Lockstep::FixedRandom chance_;
    std::deque<Simulation::Input> late_;
    int tick_ = 0;
    bool stops_ = false;
};

}  // namespace Tools::Course
