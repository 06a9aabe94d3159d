#pragma once

#include <cstdint>
#include <memory>
#include <span>

#include "platform/engine/assets/AudioClip.h"

namespace Quen {

// Decodes WAV files with one or two channels and 16 bits a sample; others raise FormatException. The header
// has to be 44 bytes long, which is not checked.
struct WavDecoder {
    static std::shared_ptr<Engine::AudioClip> Decode(std::span<const std::uint8_t> bytes);
};

}  // namespace Quen
