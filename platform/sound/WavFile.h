#pragma once

#include <cstdint>
#include <filesystem>
#include <fstream>
#include <span>

namespace Sound {

// Writes a sound into a file while it is being made.
class WavFile {
public:
    // std::runtime_error when it cannot be written; the same goes for Write.
    WavFile(const std::filesystem::path& path, int channels, int rate);
    ~WavFile();
    WavFile(const WavFile&) = delete;
    WavFile& operator=(const WavFile&) = delete;

    // The samples of all channels in turns.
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
