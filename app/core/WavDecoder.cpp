#include "app/core/WavDecoder.h"

#include <bit>
#include <cstring>

#include "framework/core/base/Exceptions.h"

namespace Quen {
namespace {

constexpr std::size_t kHead = 44;

// Files are little-endian, as are all machines that the game runs on.
static_assert(std::endian::native == std::endian::little);
template <class T>
T Read(std::span<const std::uint8_t> bytes, std::size_t position) {
    T value;
    std::memcpy(&value, bytes.data() + position, sizeof value);
    return value;
}

}  // namespace

std::shared_ptr<Engine::AudioClip> WavDecoder::Decode(std::span<const std::uint8_t> bytes) {
    if (bytes.size() < kHead) throw Varnis::FormatException("A WAV file has at least 44 bytes.");
    const int channels = Read<std::uint16_t>(bytes, 22);
    const auto rate = Read<std::int32_t>(bytes, 24);
    const int bits = Read<std::uint16_t>(bytes, 34);
    if (bits != 16 || channels < 1 || channels > 2 || rate < 1 || rate > 384'000)
        throw Varnis::FormatException("This is no WAV file of 16 bits a sample.");
    std::vector<std::int16_t> samples((bytes.size() - kHead) / sizeof(std::int16_t));
    std::memcpy(samples.data(), bytes.data() + kHead, samples.size() * sizeof(std::int16_t));
    return std::make_shared<Engine::AudioClip>(std::move(samples), channels, rate);
}

}  // namespace Quen
