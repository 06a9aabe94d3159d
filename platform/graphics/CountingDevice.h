/*
 * Measures how much work the users of a graphics device give it. Passes, draw calls and writes all
 * add to one set of counts, and Take hands that set over and starts again from zero. The methods
 * do not check each other's order, so a draw call outside a pass counts as well.
 */
#pragma once

#include "platform/graphics/IDevice.h"

namespace Graphics {

// Draws nothing, and counts the calls that it gets. Pixels that are read from it are transparent.
class CountingDevice : public IDevice {
public:
    // Calls holds draw calls only; writes show up in Bytes alone.
    struct Counts {
        std::size_t Calls = 0;
        std::size_t Triangles = 0;
        std::size_t Passes = 0;
        std::size_t Bytes = 0;  // sent to the device
    };
    // The counts since the last call of Take.
    Counts Take() noexcept { return std::exchange(counts_, {}); }

    Abilities Describe() const override { return {}; }
    // Packed formats are accepted too, since no pixels are ever decoded here.
    bool CanShow(PixelFormat) const override { return true; }

    std::unique_ptr<Texture> CreateTexture(const TextureSettings& settings) override;
    std::unique_ptr<Geometry> CreateGeometry(const GeometrySettings& settings) override;
    std::unique_ptr<Target> CreateTarget(const TargetSettings& settings) override;
    std::unique_ptr<Shader> CreateShader(const ShaderSettings& settings) override;
    void ReleaseCompiler() override {}

    void WriteRows(Texture& texture, int firstRow, int rows, std::span<const std::byte> pixels) override;
    void WriteVertices(Geometry& geometry, std::size_t firstByte,
                       std::span<const std::byte> vertices) override;
    void WriteIndices(Geometry& geometry, std::size_t first, std::span<const std::uint32_t> indices) override;
    // Adds the full size on each call, even for constants equal to the last ones.
    void SetConstants(std::span<const std::byte> constants) override { counts_.Bytes += constants.size(); }

    void Begin(const Pass&) override { ++counts_.Passes; }
    void Draw(const DrawCall& call) override;
    void Finish(const Target&) override {}
    void Read(const Target* target, const Area& area, std::span<std::byte> pixels) override;

private:
    Counts counts_;
};

}  // namespace Graphics
