#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

// Texts as bytes and back. Bytes that are no UTF-8 become U+FFFD.
namespace Varnis::CUtils {

// The byte order mark that some files begin with.
inline constexpr std::string_view UTF8_BOM = "\xEF\xBB\xBF";

// Skips a byte order mark at the beginning; a text of nothing else keeps it, as one character U+FEFF.
std::string DecodeUTF8(std::span<const std::uint8_t> bytes);

// A whole file, as DecodeUTF8 reads it. A file that cannot be read raises IOException.
std::string ReadAllText(const std::filesystem::path& path);

std::string ToBase64(std::string_view text);
// Text that is no Base64 raises FormatException.
std::string FromBase64(std::string_view text);

}  // namespace Varnis::CUtils
