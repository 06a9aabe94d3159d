#pragma once

#include <filesystem>
#include <string_view>

namespace Engine {

// Puts it in the place of the file, whose folder it makes, in a single step: whoever looks, and also who
// looks after a power cut, finds the old content or the new one. Only this user can read it. Raises
// std::system_error.
void WriteWholeFile(const std::filesystem::path& file, std::string_view content);

// The last step of that, for whoever writes the new file himself, beside the old one.
void PutInPlace(const std::filesystem::path& written, const std::filesystem::path& file);

}  // namespace Engine
