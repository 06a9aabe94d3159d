#pragma once

#include <filesystem>
#include <memory>
#include <vector>

#include "platform/sound/ISpeakers.h"
#include "platform/sound/WavFile.h"

namespace Desktop {

class Mix;

// Writes what one would hear into a WAV file, without a device. The time in it is that of the frames, however
// fast they follow each other.
class SoundRecorder final : public Sound::ISpeakers {
public:
    static constexpr int kRate = 44100;

    // std::runtime_error when the file cannot be written.
    explicit SoundRecorder(const std::filesystem::path& file);
    ~SoundRecorder() override;

    void Play(std::span<const Sound::Voice> voices, double seconds) override;

private:
    const std::unique_ptr<Mix> mix_;
    Sound::WavFile file_;
    std::vector<std::int16_t> samples_;
    double due_ = 0;  // samples of each side that are still to be written
};

}  // namespace Desktop
