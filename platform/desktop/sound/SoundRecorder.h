#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "platform/sound/ISpeakers.h"
#include "platform/sound/WavFile.h"

namespace Desktop {

class Mix;

// Writes what would be heard into a WAV file, without a sound device. Time in the file passes as in the
// frames, however fast they are computed.
class SoundRecorder final : public Sound::ISpeakers {
public:
    static constexpr int kRate = 44100;

    // Throws std::runtime_error when the file cannot be written.
    explicit SoundRecorder(const std::filesystem::path& file);
    ~SoundRecorder() override;

    void Play(std::span<const Sound::Voice> voices, double seconds) override;

private:
    const std::unique_ptr<Mix> mix_;
    Sound::WavFile file_;
    std::vector<std::int16_t> samples_;
    double due_ = 0;  // samples a channel that are still to be written
};

}  // namespace Desktop
