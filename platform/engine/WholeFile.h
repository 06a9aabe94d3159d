#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace Engine {

// Empty when there is no such file.
std::string ReadWholeFile(const std::filesystem::path& file);

// Replaces the content of a file in a single step: readers find the old content or the new one, also after a
// power cut. Makes the folder if it is missing. Only this user can read the file. Throws std::system_error.
void WriteWholeFile(const std::filesystem::path& file, std::string_view content);

// The last step of WriteWholeFile, for code that writes the new file itself: brings `written` to the disk and
// renames it to `file`, which must be on the same file system.
void PutInPlace(const std::filesystem::path& written, const std::filesystem::path& file);

// Cuts an existing file to `length` bytes and appends `content`. Everything is on the disk when the function
// returns; after a power cut before that, any part of `content` may be there. Throws std::system_error.
void WriteBehind(const std::filesystem::path& file, std::uint64_t length, std::string_view content);

}  // namespace Engine
