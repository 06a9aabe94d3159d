#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <span>
#include <utility>
#include <vector>

#include "platform/engine/assets/Asset.h"
#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/OnDevice.h"
#include "platform/engine/assets/PackedPixels.h"
#include "platform/graphics/PixelFormat.h"

namespace Engine {

class Fields;
using Graphics::PixelFormat;

// A picture that surfaces wear, or a target that cameras draw into. Its rows lie from the bottom up, and so
// do texture coordinates.
//
// Whatever is made below is readable: its pixels stay in memory, and one can change them. Those of a picture
// out of a bundle stay packed; whoever draws unpacks them when something shows them, as often as that
// happens. Draw such a picture into a target to read it (IPainter::Copy).
class Texture final : public Asset {
public:
    // Larger ones are refused before they take memory.
    static constexpr int LargestSide = 8192;

    // Transparent black.
    static std::shared_ptr<Texture> Create(int width, int height);
    // From bytes as the graphics device takes them. std::invalid_argument when they are too few for that
    // size; more than it needs are left out.
    static std::shared_ptr<Texture> Create(int width, int height, PixelFormat format,
                                           std::vector<std::byte> bytes);
    // Of a PNG or JPEG file. std::invalid_argument, with the reason, when it is neither, or broken.
    static std::shared_ptr<Texture> Read(std::span<const std::uint8_t> file);

    // One that cameras can draw into, with a depth of its own. Its pixels count for everybody else once
    // ReadBack has fetched them.
    static std::shared_ptr<Texture> CreateTarget(int width, int height);
    // The same for a while: when nobody holds it any more, the next one of that size is made from it.
    static std::shared_ptr<Texture> TakeTarget(int width, int height);

    int Width() const noexcept { return width_; }
    int Height() const noexcept { return height_; }
    PixelFormat Format() const noexcept { return format_; }
    bool IsTarget() const noexcept { return isTarget_; }
    bool IsReadable() const noexcept { return !packed_; }
    // Of one that is readable.
    std::span<const std::byte> Bytes() const noexcept { return bytes_; }

    // Only of readable ones in Rgba8 and Alpha8; others throw std::logic_error, as places outside throw
    // std::out_of_range.
    Colour Pixel(int x, int y) const;
    void SetPixel(int x, int y, const Colour& colour);
    // Whole rows, as they lie in memory.
    void SetRows(int firstRow, std::span<const std::byte> rows);
    // A part of another picture. What lies outside one of both is left out.
    void SetPixels(int x, int y, const Texture& source, int sourceX, int sourceY, int width, int height);

    // As a PNG file. Only of Rgba8 and Alpha8.
    std::vector<std::uint8_t> ToPng() const;

    // ---- Targets

    // Forgets what was drawn there: the next drawing begins on transparent black.
    void Discard() noexcept { isDiscarded_ = true; }
    bool IsDiscarded() const noexcept { return isDiscarded_; }
    void EndDiscard() noexcept { isDiscarded_ = false; }
    // Fetches what was drawn there. Without a graphics device it is transparent black.
    void ReadBack();

    // ---- For whoever draws

    bool IsSmooth = true;  // mixes neighbours when it is shown larger or smaller
    bool Repeats = false;  // beyond its edges
    // The rows that have changed since the last call: the first one, and the one after the last.
    struct Rows {
        int First = 0;
        int End = 0;
    };
    Rows TakeChanges() const noexcept { return std::exchange(changes_, {}); }
    OnDevice Device;
    // Null for one that is readable.
    const std::shared_ptr<const PackedPixels>& Packed() const noexcept { return packed_; }

    // For whoever reads bundles: Describe fills it.
    static std::shared_ptr<Texture> CreatePacked();
    void Describe(Fields& fields) override;
    void Check() const override;

private:
    Texture(int width, int height, PixelFormat format);
    void MarkChanged(int firstRow, int endRow);
    std::size_t IndexOf(int x, int y) const;

    int width_;
    int height_;
    PixelFormat format_;
    bool isTarget_ = false;
    bool isDiscarded_ = true;
    mutable Rows changes_;
    std::vector<std::byte> bytes_;
    std::shared_ptr<const PackedPixels> packed_;
};

}  // namespace Engine
