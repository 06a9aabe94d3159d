/*
 * Brings sounds into one form, 16-bit samples in complete sets; the constructor for floats
 * converts them and hands over to the other, so the same checks hold for both.
 */
#include "platform/sound/Clip.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>
#include <utility>

namespace Sound {

namespace {

// 0.5 becomes 16384, while 1 would become 32768 and is cut to 32767. Clamping leaves NaN as it is,
// and converting that to an integer is undefined.
std::int16_t ToSample(float value) {
    if (std::isnan(value)) return 0;
    return static_cast<std::int16_t>(std::clamp(std::round(value * 32768), -32768.0f, 32767.0f));
}

std::vector<std::int16_t> ToSamples(std::span<const float> values) {
    std::vector<std::int16_t> samples(values.size());
    std::transform(values.begin(), values.end(), samples.begin(), ToSample);
    return samples;
}

}  // namespace

Clip::Clip(std::vector<std::int16_t> samples, int channels, int rate)
    : samples_(std::move(samples)), channels_(channels), rate_(rate) {
    if (channels < 1 || channels > 2) throw std::invalid_argument("A sound has one or two channels");
    if (rate < 1 || rate > 384000) throw std::invalid_argument("A sound has no such rate");
    // Seven samples in two channels become six. The check above has ruled out a division by zero.
    samples_.resize(samples_.size() - samples_.size() % static_cast<std::size_t>(channels));
}

Clip::Clip(std::span<const float> samples, int channels, int rate)
    : Clip(ToSamples(samples), channels, rate) {}

double Clip::Seconds() const noexcept {
    return static_cast<double>(samples_.size()) / channels_ / rate_;
}

}  // namespace Sound
