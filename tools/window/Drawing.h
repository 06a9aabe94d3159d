#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "base/geometry/Size2D.h"
#include "base/geometry/Vector2.h"
#include "platform/fonts/GlyphAtlas.h"

// Draws boxes, discs and lines of text in the current graphics context. Places are in pixels from the bottom
// left.
class Drawing {
public:
    using Colour = std::uint32_t;  // 0xRRGGBB

    explicit Drawing(Fonts::FontFile font);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    void Begin(const Varnis::Geometry::Size2D& picture, Colour background);
    void Box(const Varnis::Geometry::RectangleF& place, float radius, Colour colour, float opacity = 1);
    void Disc(const Varnis::Geometry::Vector2& centre, float radius, Colour colour, float opacity = 1);
    // `start` is the beginning of the text on its base line. Returns the width.
    float Text(const Varnis::Geometry::Vector2& start, float size, std::string_view text, Colour colour);
    float WidthOf(std::string_view text, float size);
    // Draws everything since Begin, in the same order.
    void End();

private:
    // A piece of the picture, as the graphics driver reads it.
    struct Piece {
        float place[4];
        float colour[4];
        float radius = 0;
        float glyph[2] = {-1, -1};  // its corner in the atlas; -1 for a box with round corners
    };

    static Piece PieceOf(const Varnis::Geometry::RectangleF& place, Colour colour, float opacity);

    void CopyLetters();

    Fonts::Font font_;
    Fonts::GlyphAtlas letters_;
    std::vector<Fonts::Letter> measured_;
    float height_ = 0;
    std::vector<Piece> pieces_;
    unsigned program_ = 0;
    unsigned layout_ = 0;
    unsigned buffer_ = 0;
    unsigned atlas_ = 0;
};
