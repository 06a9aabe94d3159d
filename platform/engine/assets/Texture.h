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

// A picture for surfaces, or a target that cameras draw into. Its rows lie from the bottom up, and texture
// coordinates do too.
//
// Textures made by the functions below are readable: their pixels stay in memory and can be changed. The
// pixels of a picture from a bundle stay packed, and the renderer unpacks them each time it needs them. To
// read such a picture, draw it into a target (IPainter::Copy).
class Texture final : public Asset {
public:
    // In pixels. Larger pictures are refused before memory is taken for them.
    static constexpr int LargestSide = 8192;

    // A picture that is transparent black.
    static std::shared_ptr<Texture> Create(int width, int height);
    // From bytes in the given format. Throws std::invalid_argument when there are too few for the size;
    // surplus bytes are ignored.
    static std::shared_ptr<Texture> Create(int width, int height, PixelFormat format,
                                           std::vector<std::byte> bytes);
    // From a PNG or JPEG file. Throws std::invalid_argument, with the reason, for other and for broken files.
    static std::shared_ptr<Texture> Read(std::span<const std::uint8_t> file);

    // A picture that cameras can draw into. Its pixels can only be read after ReadBack.
    static std::shared_ptr<Texture> CreateTarget(int width, int height);
    // A target for a short time. When it is released, the next call with the same size gets it again.
    static std::shared_ptr<Texture> TakeTarget(int width, int height);

    int Width() const noexcept { return width_; }
    int Height() const noexcept { return height_; }
    PixelFormat Format() const noexcept { return format_; }
    bool IsTarget() const noexcept { return isTarget_; }
    bool IsReadable() const noexcept { return !packed_; }
    // The pixels of a readable texture.
    std::span<const std::byte> Bytes() const noexcept { return bytes_; }

    // Pixel and the functions that change pixels need a readable texture in Rgba8 or Alpha8, and throw
    // std::logic_error for others. Places outside throw std::out_of_range.
    Colour Pixel(int x, int y) const;
    void SetPixel(int x, int y, const Colour& colour);
    // Replaces whole rows by bytes in the texture's format.
    void SetRows(int firstRow, std::span<const std::byte> rows);
    // Copies a part of another picture. Pixels that lie outside of either picture are left out.
    void SetPixels(int x, int y, const Texture& source, int sourceX, int sourceY, int width, int height);

    // The content of a PNG file. For Rgba8 and Alpha8 only.
    std::vector<std::uint8_t> ToPng() const;

    // ---- Targets

    // Discards what was drawn: the next drawing begins on transparent black.
    void Discard() noexcept { isDiscarded_ = true; }
    bool IsDiscarded() const noexcept { return isDiscarded_; }
    void EndDiscard() noexcept { isDiscarded_ = false; }
    // Copies what was drawn into Bytes(). Without a graphics device, it is transparent black.
    void ReadBack();

    // ---- For the renderer

    bool IsSmooth = true;  // mixes neighbouring pixels when it is shown larger or smaller
    bool Repeats = false;  // beyond its edges; otherwise the pixels at the edge go on
    // The rows that have changed since the last call: the first one, and the one behind the last. Both 0 for
    // none.
    struct Rows {
        int First = 0;
        int End = 0;
    };
    Rows TakeChanges() const noexcept { return std::exchange(changes_, {}); }
    OnDevice Device;
    // Null for a readable texture.
    const std::shared_ptr<const PackedPixels>& Packed() const noexcept { return packed_; }

    // An empty picture for readers of bundles, which call Describe to fill it.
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
