#pragma once

#include <cstdint>
#include <string_view>

namespace Varnis::GUI::M3Z {

// Up to four letters as the number that they are in a file, with one byte for each.
constexpr std::uint32_t FourLetters(std::string_view letters) {
    std::uint32_t code = 0;
    for (std::size_t i = 0; i < letters.size(); ++i)
        code |= std::uint32_t{static_cast<std::uint8_t>(letters[i])} << 8 * i;
    return code;
}

// How the texture of a trunk is stored. Files may contain other codes, too.
enum class M3ZType : std::uint32_t {
    M3Z_TYPE_PNG = FourLetters("PNG"),
    M3Z_TYPE_JPG = FourLetters("JPG"),
    M3Z_TYPE_BMP = FourLetters("BMP"),
    M3Z_TYPE_PVR4 = FourLetters("PVR4"),
    M3Z_TYPE_PVR2 = FourLetters("PVR2"),
    M3Z_TYPE_PVR1 = FourLetters("PVR1"),
    M3Z_TYPE_PVRA = FourLetters("PVRA"),
    M3Z_TYPE_PKM1 = FourLetters("PKM1"),
    M3Z_TYPE_PKMA = FourLetters("PKMA"),
    M3Z_TYPE_ATC_E = FourLetters("ATCE"),
    M3Z_TYPE_ATC_I = FourLetters("ATCI"),
    M3Z_TYPE_ATC_RGB = FourLetters("ATC3"),
    M3Z_TYPE_ETC1 = FourLetters("ETC1"),
    M3Z_TYPE_ETCA = FourLetters("ETCA"),
    M3Z_TYPE_ETC2 = FourLetters("ETC2"),
    M3Z_TYPE_ASTC = FourLetters("ASTC"),
    M3Z_TYPE_RGBA8 = FourLetters("RGBA"),
    M3Z_TYPE_A8 = FourLetters("A8"),
    M3Z_TYPE_DXT1 = FourLetters("DXT1"),
    M3Z_TYPE_DXT3 = FourLetters("DXT3"),
    M3Z_TYPE_DXT5 = FourLetters("DXT5"),
};

}  // namespace Varnis::GUI::M3Z
