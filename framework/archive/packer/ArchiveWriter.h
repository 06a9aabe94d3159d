#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>

#include "framework/core/stream/Stream.h"

namespace Varnis::MPQ {

// A file on its way into an archive.
struct FileToPack {
    std::string Key;  // its path in the archive, "/ui/icons/hat.png"
    std::filesystem::path File;
    std::int64_t Hash;
    std::int64_t Size;
    std::int64_t Date;
};

// Writes an archive for MPQStream, with the files in this order. A file whose size is no longer `Size` raises
// an IOException.
void WriteArchive(IO::Stream& output, std::span<const FileToPack> files);

}  // namespace Varnis::MPQ
