#pragma once

#include <cstdint>
#include <random>

namespace Art {

// White noise between -1 and 1; the same for the same seed.
class Noise {
public:
    explicit Noise(std::uint32_t seed) : random_(seed) {}
    double Next() { return static_cast<double>(random_()) / 1073741824 - 1; }

private:
    std::minstd_rand random_;
};

}  // namespace Art
