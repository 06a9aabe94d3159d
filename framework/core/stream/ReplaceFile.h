#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <span>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Writes a file anew. When that fails, an old one still has its content. Whoever looks, and also who looks
// after a power cut, finds the old content or the new one. Nobody else has it open meanwhile. Without
// permissions, it keeps those of the old one.
void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write,
                 std::optional<std::filesystem::perms> permissions = {});
void ReplaceFile(const std::filesystem::path& file, std::span<const std::uint8_t> content);

// Nobody else on this machine reads it.
inline constexpr std::filesystem::perms ForThisUser =
    std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

}  // namespace Varnis::IO
