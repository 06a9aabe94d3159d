#include "platform/fonts/GlyphAtlas.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <stdexcept>
#include <utility>

namespace Fonts {
namespace {

// Sizes, edges and places between pixels are distinguished in steps of a quarter of a pixel.
constexpr int Steps = 4;
// From this size on, letters stand on whole pixels: a quarter of a pixel between them cannot be seen.
constexpr float LargeSize = 48;
constexpr float LargestEdge = 60;
constexpr float FurthestPlace = 1e6f;
// Empty pixels around each picture, since a texture that is stretched mixes neighbours.
constexpr int Gap = 1;

// The parts of a key, from the lowest bit on.
constexpr int IndexBits = 16, FaceBits = 16, SizeBits = 14, EdgeBits = 8;

int Floor(float value) {
    const int whole = static_cast<int>(value);
    return whole - (static_cast<float>(whole) > value ? 1 : 0);
}

std::uint64_t KeyOf(Glyph glyph, float size, float edge, int shift) {
    const auto steps = [](float length) { return static_cast<std::uint32_t>(Floor(length * Steps + 0.5f)); };
    std::uint64_t key = static_cast<std::uint64_t>(shift);
    key = key << EdgeBits | steps(edge);
    key = key << SizeBits | std::max(steps(size), 1u);
    key = key << FaceBits | glyph.Face;
    return key << IndexBits | glyph.Index;
}

std::uint64_t TakeBits(std::uint64_t& key, int count) {
    const std::uint64_t bits = key & ((std::uint64_t{1} << count) - 1);
    key >>= count;
    return bits;
}

}  // namespace

GlyphAtlas::GlyphAtlas(const Font& font, int width, int maxHeight)
    : font_(font), width_(width), maxHeight_(maxHeight), rows_(width, maxHeight), slots_(1024) {
    if (width < 1 || maxHeight < 1 || width > 0x4000 || maxHeight > 0x4000)
        throw std::invalid_argument("No atlas can have this size");
}

void GlyphAtlas::BeginFrame() {
    ++frame_;
    if (isCounting_) {
        DropUnused();
        ++round_;
        isCounting_ = lacksRoom_ = false;
    } else if (lacksRoom_) {
        ++round_;
        isCounting_ = true;
        lacksRoom_ = false;
    }
}

PlacedGlyph GlyphAtlas::Place(Glyph glyph, float size, float edge, float x, float y) {
    const bool isPossible = size > 0 && size <= Font::LargestSize && edge >= 0 && edge <= LargestEdge &&
                            std::abs(x) < FurthestPlace && std::abs(y) < FurthestPlace;
    if (!glyph.Shows() || !isPossible) return {};
    int quarters = Floor(x * Steps + 0.5f);
    if (size >= LargeSize) quarters = Floor(x + 0.5f) * Steps;
    Slot* slot = SlotOf(KeyOf(glyph, size, edge, quarters & (Steps - 1)));
    if (slot == nullptr) return {};
    slot->AskedIn = frame_;
    return {{slot->Left, slot->Top, slot->Width, slot->Height},
            (quarters >> 2) + slot->X,
            Floor(y + 0.5f) + slot->Y};
}

// Null while there is no room for the glyph.
GlyphAtlas::Slot* GlyphAtlas::SlotOf(std::uint64_t key) {
    Slot& slot = Find(slots_, key);
    if (slot.Key == key) return &slot;
    // There is no room for another glyph either, and drawing it takes time.
    if (lacksRoom_) return nullptr;
    slot.Key = key;
    if (!Draw(slot)) {
        slot = {};
        lacksRoom_ = true;
        return nullptr;
    }
    if (2 * ++taken_ <= slots_.size()) return &slot;
    DoubleSlots();
    return &Find(slots_, key);
}

// The slot with this key, or the free one where it belongs.
GlyphAtlas::Slot& GlyphAtlas::Find(std::vector<Slot>& slots, std::uint64_t key) {
    const std::size_t mask = slots.size() - 1;
    std::size_t index = (key * 0x9E3779B97F4A7C15u >> 32) & mask;
    while (slots[index].Key != key && slots[index].Key != 0) index = (index + 1) & mask;
    return slots[index];
}

void GlyphAtlas::DoubleSlots() {
    std::vector<Slot> slots(2 * slots_.size());
    for (const Slot& slot : slots_)
        if (slot.Key != 0) Find(slots, slot.Key) = slot;
    slots_ = std::move(slots);
}

// Keeps the glyphs of the last frame, moved together, and drops all others.
void GlyphAtlas::DropUnused() {
    std::vector<Slot> kept;
    for (const Slot& slot : slots_)
        if (slot.Key != 0 && slot.AskedIn == frame_ - 1) kept.push_back(slot);
    // The highest first, since they fit best in this order.
    std::sort(kept.begin(), kept.end(),
              [](const Slot& left, const Slot& right) { return left.Height > right.Height; });

    std::fill(slots_.begin(), slots_.end(), Slot{});
    taken_ = 0;
    rows_ = AtlasRows(width_, maxHeight_);
    const std::vector<std::uint8_t> before =
        std::exchange(pixels_, std::vector<std::uint8_t>(pixels_.size()));
    for (Slot& slot : kept) {
        const auto* picture = before.data() + static_cast<std::ptrdiff_t>(slot.Top) * width_ + slot.Left;
        if (slot.Width > 0 && !Put(slot, picture, width_)) continue;
        Find(slots_, slot.Key) = slot;
        ++taken_;
    }
    changes_.assign(1, {0, 0, width_, height_});
}

bool GlyphAtlas::Draw(Slot& slot) {
    std::uint64_t key = slot.Key;
    Glyph glyph;
    glyph.Index = static_cast<std::uint16_t>(TakeBits(key, IndexBits));
    glyph.Face = static_cast<std::uint16_t>(TakeBits(key, FaceBits));
    const float size = static_cast<float>(TakeBits(key, SizeBits)) / Steps;
    const float edge = static_cast<float>(TakeBits(key, EdgeBits)) / Steps;
    font_.Draw(glyph, size, edge, static_cast<float>(key) / Steps, picture_);
    const bool isTooLarge = picture_.Width + 2 * Gap > width_ || picture_.Height + 2 * Gap > maxHeight_;
    // Such a glyph stays empty: no free room would help.
    if (picture_.Coverage.empty() || isTooLarge) return true;

    slot.Width = static_cast<std::uint16_t>(picture_.Width);
    slot.Height = static_cast<std::uint16_t>(picture_.Height);
    slot.X = static_cast<std::int16_t>(picture_.X);
    slot.Y = static_cast<std::int16_t>(picture_.Y);
    return Put(slot, picture_.Coverage.data(), picture_.Width);
}

// Finds room for a picture of the slot's size. Its rows begin `pitch` bytes apart.
bool GlyphAtlas::Put(Slot& slot, const std::uint8_t* picture, int pitch) {
    const Varnis::Geometry::Point room{slot.Width + 2 * Gap, slot.Height + 2 * Gap};
    const auto corner = rows_.Take(room.X, room.Y);
    if (!corner) return false;
    Grow(corner->Y + room.Y);
    slot.Left = static_cast<std::uint16_t>(corner->X + Gap);
    slot.Top = static_cast<std::uint16_t>(corner->Y + Gap);
    for (int row = 0; row < slot.Height; ++row)
        std::copy_n(picture + static_cast<std::ptrdiff_t>(row) * pitch, slot.Width,
                    pixels_.begin() + static_cast<std::ptrdiff_t>(slot.Top + row) * width_ + slot.Left);
    MarkChanged({*corner, room});
    return true;
}

void GlyphAtlas::Grow(int height) {
    if (height <= height_) return;
    height_ = std::min(std::max(2 * height_, static_cast<int>(std::bit_ceil(static_cast<unsigned>(height)))),
                       maxHeight_);
    pixels_.resize(static_cast<std::size_t>(width_) * static_cast<std::size_t>(height_));
    changes_.assign(1, {0, 0, width_, height_});
}

void GlyphAtlas::MarkChanged(const Varnis::Geometry::Rectangle& area) {
    if (!changes_.empty()) {
        Varnis::Geometry::Rectangle& last = changes_.back();
        if (last.Contains(area)) return;
        // Neighbours in a row become one area, which is copied at once.
        if (last.Y == area.Y && last.Right() == area.X) {
            last = Varnis::Geometry::Rectangle::Union(last, area);
            return;
        }
    }
    changes_.push_back(area);
}

void GlyphAtlas::TakeChanges(std::vector<Varnis::Geometry::Rectangle>& areas) {
    areas.clear();
    areas.swap(changes_);
}

}  // namespace Fonts
