#pragma once

#include <array>

#include "tools/art/sound/Filter.h"

namespace Art {

// A short echo: four delays that feed each other.
class Room {
public:
    // `size` is how many seconds it takes to fall silent. `side` other than 1 makes another room of the same
    // size.
    Room(double size, double side);

    double Next(double in);

private:
    struct Delay {
        Samples line;
        double keep;
        double dull;
    };

    std::array<Delay, 4> delays_;
    std::size_t time_ = 0;
};

}  // namespace Art
