#pragma once

#include <cstdint>
#include <span>
#include <vector>

namespace Sound {

// A sound as samples, which never change. The samples of all channels stand in one list, in turns: left,
// right, left.
class Clip {
public:
    // std::invalid_argument unless there are one or two channels and a rate from 1 to 384000. Samples at the
    // end that do not reach for all channels are dropped.
    Clip(std::vector<std::int16_t> samples, int channels, int rate);
    // The same from values between -1 and 1; what lies beyond is cut off.
    Clip(std::span<const float> samples, int channels, int rate);

    const std::vector<std::int16_t>& Samples() const noexcept { return samples_; }
    int Channels() const noexcept { return channels_; }
    // Samples of each channel in a second.
    int Rate() const noexcept { return rate_; }
    double Seconds() const noexcept;

private:
    std::vector<std::int16_t> samples_;
    int channels_;
    int rate_;
};

}  // namespace Sound
