#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <span>
#include <string>
#include <string_view>

#include "framework/core/stream/Stream.h"

// MD5 digests as 32 lower-case hexadecimal digits. They find damaged data; they are not safe against forgery.
namespace Varnis::CMD5 {

// Reads the stream from its position to its end and leaves it open.
std::string CalculateMD5(IO::Stream& stream);
std::string CalculateMD5(std::span<const std::uint8_t> data);

// The digest of the text's UTF-8 bytes, or of those that `encoding` makes of it.
std::string CalculateMD5(std::string_view text);
std::string CalculateMD5(std::string_view text, const std::function<std::string(std::string_view)>& encoding);

// The digest of a whole file. It takes a directory_entry, because a path could be taken for a text.
std::string CalculateMD5(const std::filesystem::directory_entry& file);

// Two lower-case digits for each byte.
std::string ToHexString(std::span<const std::uint8_t> data);

}  // namespace Varnis::CMD5
