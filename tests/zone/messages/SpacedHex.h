#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/util/Hex.h"

// The bytes of hex digits. Spaces are ignored, and may stand anywhere: "0a 00ff".
inline std::vector<std::uint8_t> BytesOf(std::string hex) {
    std::erase(hex, ' ');
    return Varnis::CUtils::HexToBin(hex);
}
