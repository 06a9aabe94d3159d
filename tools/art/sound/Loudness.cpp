/*
 * Measures loudness from running sums of ear-weighted energy. EnergyOf filters the channels and
 * adds them into one such sum, so the mean power of a stretch takes one subtraction and one
 * division. LoudnessOf slides its window by single samples and keeps the loudest place;
 * ProgrammeLoudnessOf averages overlapping blocks and drops the quiet ones. There must be at least
 * one channel, and the others must be as long as the first.
 */
#include "tools/art/sound/Loudness.h"

#include <cmath>

namespace Art {

namespace {

// The sums of the energy up to each sample, weighted as the ear hears it.
std::vector<double> EnergyOf(const std::vector<Samples>& channels) {
    const std::size_t count = channels[0].size();
    std::vector<double> energy(count + 1);
    for (const Samples& channel : channels) {
        // The head lifts high sounds; very low ones are hardly heard.
        Filter shelf, floor;
        shelf.Tune(1680, 0.707);
        floor.Tune(38, 0.5);
        for (std::size_t i = 0; i < count; ++i) {
            shelf.Feed(channel[i]);
            // Well below 1680 Hz shelf.low equals the input, which leaves 1.585 - 0.585 = 1; well
            // above it 1.585 remains, about 4 dB more.
            floor.Feed(1.585 * channel[i] - 0.461 * shelf.band - 0.585 * shelf.low);
            energy[i + 1] += floor.high * floor.high * 2 / static_cast<double>(channels.size());
        }
    }
    for (std::size_t i = 1; i <= count; ++i) energy[i] += energy[i - 1];
    return energy;
}

double DecibelsOf(double power) {
    return 10 * std::log10(std::max(power, 1e-12)) - 0.691;
}

}  // namespace

double LoudnessOf(const std::vector<Samples>& channels, bool asAWhole) {
    const std::vector<double> energy = EnergyOf(channels);
    const std::size_t window = asAWhole ? energy.size() - 1 : kRate / 5;
    double most = 0;
    // Near the start the stretch is shorter, but its energy is still divided by the full window: a
    // steady sound of 0.1 s measures about 3 dB lower than one of 0.2 s.
    for (std::size_t i = 1; i < energy.size(); ++i)
        most = std::max(most, energy[i] - energy[i - std::min(i, window)]);
    return DecibelsOf(most / static_cast<double>(window));
}

double ProgrammeLoudnessOf(const std::vector<Samples>& channels) {
    constexpr std::size_t block = kRate * 2 / 5, step = kRate / 10;
    constexpr double silence = -70, farBelow = -10;
    const std::vector<double> energy = EnergyOf(channels);
    const auto meanAbove = [&](double threshold) {
        double sum = 0;
        int count = 0;
        for (std::size_t end = block; end < energy.size(); end += step) {
            const double power = (energy[end] - energy[end - block]) / static_cast<double>(block);
            if (DecibelsOf(power) <= threshold) continue;
            sum += power;
            ++count;
        }
        return DecibelsOf(count > 0 ? sum / count : 0);
    };
    // The inner pass averages the blocks above -70 dB. If that gives -20, the outer pass keeps
    // those above -30.
    return meanAbove(std::max(silence, meanAbove(silence) + farBelow));
}

}  // namespace Art
