/*
 * Makes an echo from four delays of different lengths. Next first reads and dulls the oldest
 * sample of each delay and only then overwrites it, because what goes back into each one depends
 * on the sum of all four.
 */
#include "tools/art/sound/Room.h"

#include <cmath>

namespace Art {

Room::Room(double size, double side) {
    constexpr double kLengths[] = {0.0297, 0.0371, 0.0411, 0.0437};
    for (std::size_t i = 0; i < delays_.size(); ++i) {
        const auto count = static_cast<std::size_t>(kLengths[i] * side * kRate);
        // For size 1 the first delay keeps 0.001^0.0297 / 2, about 0.407. The half evens out the
        // mix of four in Next, so the echo cannot grow.
        delays_[i] = {Samples(count), std::pow(0.001, kLengths[i] / size) / 2, 0};
    }
}

double Room::Next(double in) {
    double sum = 0;
    for (Delay& delay : delays_) {
        delay.dull += 0.55 * (delay.line[time_ % delay.line.size()] - delay.dull);
        sum += delay.dull;
    }
    for (Delay& delay : delays_) {
        delay.line[time_ % delay.line.size()] = static_cast<float>(in + (sum - 2 * delay.dull) * delay.keep);
    }
    ++time_;
    return delays_[0].dull - delays_[1].dull + delays_[2].dull - delays_[3].dull;
}

}  // namespace Art
