#pragma once

#include <algorithm>
#include <numbers>
#include <vector>

#include "base/geometry/numbers/Trigonometry.h"

namespace Art {

using Samples = std::vector<float>;

constexpr int kRate = 44100;

// Parts a sound at a frequency; gives what is below, around and above it at once.
class Filter {
public:
    // `q` is how narrow the band is, and how much stands out there.
    void Tune(double hz, double q) {
        const double angle = std::numbers::pi * std::clamp(hz, 10.0, 20000.0) / kRate;
        g_ = Varnis::Trigonometry::Tan(angle);
        k_ = 1 / q;
    }

    void Feed(double in) {
        high = (in - (g_ + k_) * first_ - second_) / (1 + g_ * (g_ + k_));
        band = g_ * high + first_;
        first_ = g_ * high + band;
        low = g_ * band + second_;
        second_ = g_ * band + low;
    }

    // The band, as loud as it is in the input.
    double EvenBand() const { return band * k_; }

    double low = 0;
    double band = 0;
    double high = 0;

private:
    double g_ = 0;
    double k_ = 1;
    double first_ = 0;
    double second_ = 0;
};

}  // namespace Art
