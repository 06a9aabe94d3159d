#pragma once

#include <random>

#include "platform/lockstep/run/Transport.h"
#include "simulation/model/Characters.schema.h"

namespace Simulation {

// Makes inputs like those of a person in a race, without looking at any race: some people have a mouse and
// keys, the others two sticks. What carries inputs is tried with them, since their bytes change as real ones
// do.
class Hands {
public:
    explicit Hands(int player) : random_(static_cast<unsigned>(player)), hasMouse_(player % 2 == 0) {}

    // Returns the input for the next tick. The caller says whose it is.
    Lockstep::PlayerInput Next();

private:
    bool Chance(unsigned percent) { return random_() % 100 < percent; }
    // From -1 to 1.
    float Any() { return static_cast<float>(random_() % 20'001) / 10'000 - 1; }
    void Go(float degrees);

    std::mt19937 random_;
    const bool hasMouse_;
    float yaw_ = 0;
    float turn_ = 0;  // of the stick, in degrees a tick
    Input input_;
    Lockstep::BitStream stream_;
};

}  // namespace Simulation
