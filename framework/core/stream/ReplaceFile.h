#pragma once

#include <filesystem>
#include <functional>

#include "framework/core/stream/Stream.h"

namespace Varnis::IO {

// Writes a file anew. When that fails, an old one still has its content. Nobody else has it open meanwhile.
void ReplaceFile(const std::filesystem::path& file, const std::function<void(Stream& output)>& write);

}  // namespace Varnis::IO
