#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/util/Hex.h"

// "0a 00ff" with spaces wherever they help to read it.
inline std::vector<std::uint8_t> BytesOf(std::string hex) {
    std::erase(hex, ' ');
    return Varnis::CUtils::HexToBin(hex);
}
