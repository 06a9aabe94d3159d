#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

namespace Fonts {

// One face: a TrueType or OpenType file.
struct FaceFile {
    std::vector<std::uint8_t> Bytes;
    // Its letters are drawn thicker, by a round brush of their own colour. So much is added on each side, as
    // a share of the size.
    float Growth = 0;
};

// Several faces that are used as one, as they lie in an asset bundle. A character comes from the first that
// has it.
struct FontFile {
    std::vector<FaceFile> Faces;
    // Who made the faces, and on which terms they may be used. The player can read it.
    std::string Licence;
};

// Raises std::invalid_argument for bytes that WriteFont has not written.
FontFile ReadFont(std::span<const std::uint8_t> bytes);
std::vector<std::uint8_t> WriteFont(const FontFile& font);

}  // namespace Fonts
