/*
 * Writes a head with a length of zero, appends samples as they come and, at destruction, writes
 * the head again with the final count of bytes.
 */
#include "platform/sound/WavFile.h"

#include <bit>
#include <stdexcept>

namespace Sound {

static_assert(std::endian::native == std::endian::little, "The numbers in the file are little-endian");

WavFile::WavFile(const std::filesystem::path& path, int channels, int rate)
    : path_(path),
      channels_(static_cast<std::uint32_t>(channels)),
      rate_(static_cast<std::uint32_t>(rate)),
      file_(path, std::ios::binary) {
    WriteHead();
    // Writes no bytes, but throws if the file could not be opened or the head not written.
    Write({});
}

WavFile::~WavFile() {
    file_.seekp(0);
    WriteHead();
}

void WavFile::WriteHead() {
    constexpr std::uint32_t kPlain = 1;
    const std::uint32_t frame = 2 * channels_;
    // Eleven numbers, 44 bytes; some hold two 16-bit fields, the first in the low half. The 36
    // counts the head's bytes behind the second number.
    const std::uint32_t head[] = {
        0x46464952,  // RIFF
        36 + bytes_,
        0x45564157,  // WAVE
        0x20746d66,  // fmt
        16,          kPlain | channels_ << 16, rate_, rate_ * frame, frame | 16 << 16,
        0x61746164,  // data
        bytes_};
    file_.write(reinterpret_cast<const char*>(head), sizeof head);
}

void WavFile::Write(std::span<const std::int16_t> samples) {
    bytes_ += static_cast<std::uint32_t>(samples.size_bytes());
    if (!file_.write(reinterpret_cast<const char*>(samples.data()),
                     static_cast<std::streamsize>(samples.size_bytes()))) {
        throw std::runtime_error("Cannot write " + path_.string());
    }
}

}  // namespace Sound
