#pragma once

#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Varnis::CUtils {

// Lower-case digits, two for each byte, after "0x" with `prefix`.
std::string BinToHex(std::span<const std::uint8_t> bytes, bool prefix = false);
// Refuses an offset without a length, which would be taken for `prefix`.
std::string BinToHex(std::span<const std::uint8_t> bytes, std::integral auto) = delete;

// `length` bytes from `offset` in upper-case digits. A range beyond the bytes raises
// IndexOutOfRangeException.
std::string BinToHex(std::span<const std::uint8_t> bytes, std::int32_t offset, std::int32_t length,
                     bool prefix = false);

// Digits of either case, perhaps after "0x"; an odd number of them gets a 0 in front. White space may stand
// in place of one digit of a pair. Anything else raises FormatException.
std::vector<std::uint8_t> HexToBin(std::string_view hex);

}  // namespace Varnis::CUtils
