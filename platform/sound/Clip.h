#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Sound {

// A sound as samples, which never change. The samples of all channels stand in one list, in turns: left,
// right, left.
class Clip {
public:
    // Throws std::invalid_argument unless there are one or two channels and a rate from 1 to 384000 samples a
    // second. An incomplete set of samples at the end is dropped.
    Clip(std::vector<std::int16_t> samples, int channels, int rate);
    // The same from values between -1 and 1; larger ones are cut off.
    Clip(std::span<const float> samples, int channels, int rate);

    const std::vector<std::int16_t>& Samples() const noexcept { return samples_; }
    int Channels() const noexcept { return channels_; }
    // Samples a second, for each channel.
    int Rate() const noexcept { return rate_; }
    double Seconds() const noexcept;

private:
    std::vector<std::int16_t> samples_;
    int channels_;
    int rate_;
};

}  // namespace Sound
