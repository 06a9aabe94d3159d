#pragma once

#include <cstdint>
#include <filesystem>
#include <string_view>

namespace Engine {

// Puts it in the place of the file, whose folder it makes, in a single step: whoever looks, and also who
// looks after a power cut, finds the old content or the new one. Only this user can read it. Raises
// std::system_error.
void WriteWholeFile(const std::filesystem::path& file, std::string_view content);

// The last step of that, for whoever writes the new file himself, beside the old one.
void PutInPlace(const std::filesystem::path& written, const std::filesystem::path& file);

// Puts it behind the first `length` bytes of a file that is there, in the place of what followed them. All of
// it is on the disk when this returns; after a power cut before, any part of it may be. Raises
// std::system_error.
void WriteBehind(const std::filesystem::path& file, std::uint64_t length, std::string_view content);

}  // namespace Engine
