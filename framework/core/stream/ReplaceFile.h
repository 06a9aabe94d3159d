#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

enum class Readers : std::uint8_t {
    AsBefore,  // a new file is as open as all others
    OnlyOwner
};

// Writes a file anew. When that fails, an old one still has its content. Whoever looks, and also who looks
// after a power cut, finds the old content or the new one. Nobody else has it open meanwhile.
void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write,
                 Readers readers = Readers::AsBefore);
void ReplaceFile(const std::filesystem::path& file, std::span<const std::uint8_t> content,
                 Readers readers = Readers::AsBefore);

}  // namespace Varnis::IO
