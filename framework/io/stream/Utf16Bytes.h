#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

// Texts as UTF-16 units of two bytes, lowest byte first. Half of a surrogate pair is kept in both directions.
namespace Varnis::IO::Utf16Bytes {

// The same as LengthUtf16, faster for plain ASCII.
std::size_t CountUnits(std::string_view text) noexcept;

// `place` must have room for all units of the text. Returns their number.
std::size_t Encode(std::string_view text, std::uint8_t* place) noexcept;
std::string Decode(std::span<const std::uint8_t> units);

}  // namespace Varnis::IO::Utf16Bytes
