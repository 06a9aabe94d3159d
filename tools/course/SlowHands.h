#pragma once

#include <deque>

#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/headless/CoursePlayer.h"

namespace Tools::Course {

// Plays like a newcomer: knows the way, but reacts late and often stops.
class SlowHands {
public:
    explicit SlowHands(int seed) : chance_(Lockstep::FixedRandom::FromSeed(seed)) {}

    Simulation::Input Play(const Simulation::Frame& frame, int person);

private:
    Simulation::CoursePlayer player_;
    Lockstep::FixedRandom chance_;
    std::deque<Simulation::Input> late_;
    int tick_ = 0;
    bool stops_ = false;
};

}  // namespace Tools::Course
