#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// Bytes as text of 64 plain characters: the standard alphabet, with padding.
namespace Varnis::Base64 {

std::string Encode(std::span<const std::uint8_t> bytes);

// White space between the characters is skipped; anything else that is no Base64 raises FormatException.
std::vector<std::uint8_t> Decode(std::string_view text);

}  // namespace Varnis::Base64
