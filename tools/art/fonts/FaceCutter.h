#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <utility>
#include <vector>

namespace Art {

struct CutFace {
    // A file with one face. It has no name, since the changed face may not bear that of the whole one.
    std::vector<std::uint8_t> Bytes;
    // The copyright notice and the licence of the whole face.
    std::string Copyright;
};

// Cuts a font file down to one of its families and to ranges of characters. Only outlines, widths and kerning
// stay; the kerning of Latin becomes a plain table of pairs. Raises FormatException.
CutFace CutFaceDown(const std::filesystem::path& file, const std::string& family,
                    const std::vector<std::pair<char32_t, char32_t>>& characters);

}  // namespace Art
