#pragma once

#include <filesystem>

namespace Varnis::IO::CFiles {

// Creates the folder and every missing one above it; returns its path. Raises IOException when this fails.
std::filesystem::path CreateDir(const std::filesystem::path& dir);

// Creates the folders that a file needs, not the file; returns its path.
std::filesystem::path CreateFile(const std::filesystem::path& file);

}  // namespace Varnis::IO::CFiles
