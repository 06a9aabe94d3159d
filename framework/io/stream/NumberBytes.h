#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <cstring>
#include <type_traits>

namespace Varnis::IO {

// Numbers as bytes in a fixed order, whatever the machine's own order is.

template <class T, std::endian Order = std::endian::little>
requires std::is_arithmetic_v<T> T LoadNumber(const std::uint8_t* bytes) {
    std::array<std::uint8_t, sizeof(T)> number;
    std::memcpy(number.data(), bytes, sizeof(T));
    if constexpr (Order != std::endian::native) std::ranges::reverse(number);
    return std::bit_cast<T>(number);
}

template <std::endian Order = std::endian::little, class T>
requires std::is_arithmetic_v<T> std::array<std::uint8_t, sizeof(T)> NumberBytes(T value) {
    auto bytes = std::bit_cast<std::array<std::uint8_t, sizeof(T)>>(value);
    if constexpr (Order != std::endian::native) std::ranges::reverse(bytes);
    return bytes;
}

template <std::endian Order = std::endian::little, class T>
void StoreNumber(std::uint8_t* place, T value) {
    const auto bytes = NumberBytes<Order>(value);
    std::memcpy(place, bytes.data(), bytes.size());
}

}  // namespace Varnis::IO
