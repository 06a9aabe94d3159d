#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "platform/fonts/AtlasRows.h"
#include "platform/fonts/Font.h"

namespace Fonts {

// Where the picture of a glyph lies in the atlas, and at which pixel of the screen, counted from the top
// left, its top left corner belongs. `Area` is empty for a glyph that shows nothing.
struct PlacedGlyph {
    Varnis::Geometry::Rectangle Area;
    int X = 0;
    int Y = 0;
};

// One large picture with all glyphs that are on the screen, each in the sizes in which it shows. It makes no
// graphics calls: its user copies what has changed into a texture.
//
// Each frame: BeginFrame, then Place for the letters, then TakeChanges. The areas that Place returns stay
// valid until Round() changes. Then all letters that show have to be placed again, since the room of other
// letters is used again.
class GlyphAtlas {
public:
    // Sizes are in pixels. The height grows up to `maxHeight`. `font` has to outlive the atlas.
    explicit GlyphAtlas(const Font& font, int width = 2048, int maxHeight = 4096);

    void BeginFrame();

    // Finds or draws a letter that begins at (x, y) on the base line, in pixels of the screen, `size` pixels
    // high and `edge` pixels thicker on each side. Large letters stand on whole pixels; small letters also on
    // quarters from left to right, so that their distances look even. For a text that grows or moves, place
    // its letters once, as they will rest, and stretch the picture.
    //
    // While the atlas is full, new glyphs come back empty: for two frames, or for as long as all others still
    // show.
    PlacedGlyph Place(Glyph glyph, float size, float edge, float x, float y);

    std::uint32_t Round() const { return round_; }

    // The coverage of each pixel, a byte each, in rows from the top left. The height can grow with every
    // letter that is placed.
    std::span<const std::uint8_t> Pixels() const { return pixels_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    // Replaces the content of `areas` by what has changed since the last call.
    void TakeChanges(std::vector<Varnis::Geometry::Rectangle>& areas);

private:
    struct Slot {
        // The glyph with its size, edge and shift; 0 for a free slot.
        std::uint64_t Key = 0;
        std::uint16_t Left = 0;
        std::uint16_t Top = 0;
        std::uint16_t Width = 0;
        std::uint16_t Height = 0;
        std::int16_t X = 0;
        std::int16_t Y = 0;
        // The frame in which Place last used it.
        std::uint32_t AskedIn = 0;
    };

    Slot* SlotOf(std::uint64_t key);
    static Slot& Find(std::vector<Slot>& slots, std::uint64_t key);
    void DoubleSlots();
    void DropUnused();
    bool Draw(Slot& slot);
    bool Put(Slot& slot, const std::uint8_t* picture, int pitch);
    void Grow(int height);
    void MarkChanged(const Varnis::Geometry::Rectangle& area);

    const Font& font_;
    int width_;
    int height_ = 0;
    int maxHeight_;
    AtlasRows rows_;
    std::vector<std::uint8_t> pixels_;
    std::vector<Varnis::Geometry::Rectangle> changes_;
    GlyphPicture picture_;
    // A hash table: an entry stands in the first free slot from the place of its hash on. At least half of
    // the slots are free.
    std::vector<Slot> slots_;
    std::size_t taken_ = 0;

    std::uint32_t frame_ = 1;
    std::uint32_t round_ = 0;
    bool lacksRoom_ = false;
    // True in the frame in which all letters that show are placed again, before the others are dropped.
    bool isCounting_ = false;
};

}  // namespace Fonts
