#pragma once

#include <deque>

#include "platform/lockstep/numbers/FixedRandom.h"
#include "simulation/headless/CoursePlayer.h"

namespace Tools::Course {

// A newcomer, who knows the way; but what he does comes late, and he often stops.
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
