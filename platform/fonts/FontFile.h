#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Fonts {

// One face: a TrueType or OpenType file.
struct FaceFile {
    std::vector<std::uint8_t> Bytes;
    // How much thicker its letters are drawn on each side, as a share of their size.
    float Growth = 0;
};

// Several faces that are used as one, as they lie in an asset bundle. A character is taken from the first
// face that has it.
struct FontFile {
    std::vector<FaceFile> Faces;
    // Who made the faces, and on which terms they may be used. The player can read it in the game.
    std::string Licence;
};

// The game never reads this format: tools/font writes it for tests, benchmarks and fuzz programs.
// Throws std::invalid_argument for bytes that WriteFont has not written.
FontFile ReadFont(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> WriteFont(const FontFile& font);

}  // namespace Fonts
