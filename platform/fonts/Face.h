#pragma once

#include <ft2build.h>
#include FT_FREETYPE_H

#include <cstdint>
#include <memory>
#include <type_traits>

#include "platform/fonts/Brush.h"
#include "platform/fonts/EndWith.h"
#include "platform/fonts/Font.h"
#include "platform/fonts/FontFile.h"

namespace Fonts {

// One face of a font. Lengths are shares of the letters' size; Draw alone takes pixels.
class Face {
public:
    explicit Face(FaceFile file);
    const FaceFile& File() const { return file_; }

    // 0 for a character that the face does not have.
    std::uint16_t IndexOf(char32_t character) const;
    float Advance(std::uint16_t index) const;
    // How much further apart two neighbours stand than their widths say. Mostly below 0: they move together.
    float Kerning(std::uint16_t left, std::uint16_t right) const;
    float Ascent() const { return static_cast<float>(face_->ascender) * unit_; }
    float Descent() const { return static_cast<float>(-face_->descender) * unit_; }

    void Draw(std::uint16_t index, float size, float edge, float shift, GlyphPicture& picture) const;

private:
    bool LoadOutline(std::uint16_t index, float size, float shift) const;

    FaceFile file_;
    std::unique_ptr<std::remove_pointer_t<FT_Library>, EndWith<FT_Done_FreeType>> library_;
    std::unique_ptr<std::remove_pointer_t<FT_Face>, EndWith<FT_Done_Face>> face_;
    // Mutable, since it only keeps memory for the next glyph.
    mutable Brush brush_;
    float unit_ = 0;
    bool hasKerning_ = false;
};

}  // namespace Fonts
