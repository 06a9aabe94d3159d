#include "tools/art/sound/Loudness.h"

#include <cmath>

namespace Art {

double LoudnessOf(const std::vector<Samples>& channels, bool asAWhole) {
    const std::size_t count = channels[0].size();
    const std::size_t window = asAWhole ? count : kRate / 5;
    std::vector<double> energy(count + 1);  // up to each sample
    for (const Samples& channel : channels) {
        // The head lifts what is high; what is very low is hardly heard.
        Filter shelf, floor;
        shelf.Tune(1680, 0.707);
        floor.Tune(38, 0.5);
        for (std::size_t i = 0; i < count; ++i) {
            shelf.Feed(channel[i]);
            floor.Feed(1.585 * channel[i] - 0.461 * shelf.band - 0.585 * shelf.low);
            energy[i + 1] += floor.high * floor.high * 2 / static_cast<double>(channels.size());
        }
    }
    double most = 1e-12;
    for (std::size_t i = 1; i <= count; ++i) {
        energy[i] += energy[i - 1];
        most = std::max(most, energy[i] - energy[i - std::min(i, window)]);
    }
    return 10 * std::log10(most / static_cast<double>(window)) - 0.691;
}

}  // namespace Art
