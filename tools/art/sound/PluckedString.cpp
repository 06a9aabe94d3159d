#include "tools/art/sound/PluckedString.h"

#include <cmath>

#include "tools/art/sound/Filter.h"
#include "tools/art/sound/Noise.h"

namespace Art {

PluckedString::PluckedString(double hz, double decay, double edge)
    : loss_(std::pow(0.001, 1 / (hz * decay))) {
    const double period = std::max(kRate / hz - 0.5, 1.1);  // the mean in Next takes half a sample
    line_.resize(static_cast<std::size_t>(period - 0.1));
    slide_ = 2 / (1 + period - static_cast<double>(line_.size())) - 1;
    Noise finger(77);  // always the same
    Filter soft;
    soft.Tune(edge, 0.6);
    for (double& value : line_) {
        soft.Feed(finger.Next());
        value = soft.low * 2;
    }
}

double PluckedString::Next() {
    const double value = line_[at_];
    const double mean = (value + last_) / 2 * loss_;
    // Delays by a part of a sample.
    out_ = slide_ * (mean - out_) + in_;
    in_ = mean;
    last_ = value;
    line_[at_] = out_;
    at_ = (at_ + 1) % line_.size();
    return value;
}

}  // namespace Art
