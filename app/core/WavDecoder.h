#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "platform/engine/assets/AudioClip.h"

namespace Quen {

// Decodes WAV files that have a header of 44 bytes and 16 bits a sample. Others raise FormatException.
struct WavDecoder {
    static std::shared_ptr<Engine::AudioClip> Decode(std::span<const std::uint8_t> bytes);
};

}  // namespace Quen
