#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

#include "base/geometry/Rectangle.h"
#include "platform/fonts/AtlasRows.h"
#include "platform/fonts/Font.h"

namespace Fonts {

// Where the picture of a glyph lies in the atlas, and the pixel of the screen, counted from the top left, on
// which its first one belongs. Empty for a glyph that shows nothing.
struct PlacedGlyph {
    Varnis::Geometry::Rectangle Area;
    int X = 0;
    int Y = 0;
};

// One large picture with all glyphs that are on the screen, each in the sizes in which it shows. It makes no
// graphics calls: whoever draws copies what has changed into a texture.
//
// Each frame: BeginFrame, then Place for the letters, then TakeChanges. Areas can be kept until Round()
// changes; then all letters that show have to be placed again, since the room of others is used again.
class GlyphAtlas {
public:
    // It grows up to `maxHeight`. `font` has to outlive it.
    explicit GlyphAtlas(const Font& font, int width = 2048, int maxHeight = 4096);

    void BeginFrame();

    // A letter whose place on the base line is (x, y) on the screen, `size` pixels high and `edge` pixels
    // thicker on each side. Letters stand on whole pixels, small ones on quarters from left to right, so that
    // they are sharp and their distances even. What grows or moves in a tween is placed once, as it will
    // rest, and stretched.
    //
    // While the atlas is full, new glyphs stay empty: for two frames, or for as long as all others show.
    PlacedGlyph Place(Glyph glyph, float size, float edge, float x, float y);

    std::uint32_t Round() const { return round_; }

    // Coverage from the top left, a byte a pixel. The height can grow with every letter that is placed.
    std::span<const std::uint8_t> Pixels() const { return pixels_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    // What has changed since the last call, in place of what `areas` held.
    void TakeChanges(std::vector<Varnis::Geometry::Rectangle>& areas);

private:
    struct Slot {
        // The glyph and how it was asked for; 0 for a free slot.
        std::uint64_t Key = 0;
        std::uint16_t Left = 0;
        std::uint16_t Top = 0;
        std::uint16_t Width = 0;
        std::uint16_t Height = 0;
        std::int16_t X = 0;
        std::int16_t Y = 0;
        // The frame in which somebody last asked for it.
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
    // A hash table: a key stands in the first free slot from its own on. At least half of them are free.
    std::vector<Slot> slots_;
    std::size_t taken_ = 0;

    std::uint32_t frame_ = 1;
    std::uint32_t round_ = 0;
    bool lacksRoom_ = false;
    // In this frame, all letters that show are placed again.
    bool isCounting_ = false;
};

}  // namespace Fonts
