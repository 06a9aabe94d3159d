#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <span>

namespace Sound {

// Writes samples into a WAV file as they come. Its length is right once the object is destroyed.
class WavFile {
public:
    // Throws std::runtime_error when the file cannot be written, and so does Write. `rate` is in samples a
    // second.
    WavFile(const std::filesystem::path& path, int channels, int rate);
    ~WavFile();
    WavFile(const WavFile&) = delete;
    WavFile& operator=(const WavFile&) = delete;

    // 16-bit samples of all channels in turns: left, right, left.
    void Write(std::span<const std::int16_t> samples);

private:
    void WriteHead();

    const std::filesystem::path path_;
    const std::uint32_t channels_;
    const std::uint32_t rate_;
    std::uint32_t bytes_ = 0;
    std::ofstream file_;
};

}  // namespace Sound
