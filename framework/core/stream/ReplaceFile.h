#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <span>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Replaces the content of a file, or creates the file. Others find either the old content or the new one,
// also after an error or a power cut. A file that is open elsewhere raises FileInUseException. Without
// `permissions` an existing file keeps its own.
void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write,
                 std::optional<std::filesystem::perms> permissions = {});
void ReplaceFile(const std::filesystem::path& file, std::span<const std::uint8_t> content);

// Only the user who runs the program may read and write the file.
inline constexpr std::filesystem::perms ForThisUser =
    std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;

}  // namespace Varnis::IO
