/*
 * Hands out empty resources and adds the calls and sizes it is given to counts_, where a real
 * device would draw or upload. Settings are not looked at and no data is kept. The sums grow until
 * Take in the header clears them.
 */
#include "platform/graphics/CountingDevice.h"

#include <algorithm>

namespace Graphics {

namespace {

class CountedTarget final : public Target {
public:
    const Texture& Picture() const noexcept override { return picture_; }

private:
    Texture picture_;
};

}  // namespace

std::unique_ptr<Texture> CountingDevice::CreateTexture(const TextureSettings&) {
    return std::make_unique<Texture>();
}
std::unique_ptr<Geometry> CountingDevice::CreateGeometry(const GeometrySettings&) {
    return std::make_unique<Geometry>();
}
std::unique_ptr<Target> CountingDevice::CreateTarget(const TargetSettings&) {
    return std::make_unique<CountedTarget>();
}
std::unique_ptr<Shader> CountingDevice::CreateShader(const ShaderSettings&) {
    return std::make_unique<Shader>();
}

void CountingDevice::WriteRows(Texture&, int, int, std::span<const std::byte> pixels) {
    counts_.Bytes += pixels.size();
}
void CountingDevice::WriteVertices(Geometry&, std::size_t, std::span<const std::byte> vertices) {
    counts_.Bytes += vertices.size();
}
void CountingDevice::WriteIndices(Geometry&, std::size_t, std::span<const std::uint32_t> indices) {
    counts_.Bytes += indices.size_bytes();
}

void CountingDevice::Draw(const DrawCall& call) {
    ++counts_.Calls;
    // The division comes first, so indices that do not fill a triangle are dropped for each
    // instance: 7 indices in 3 instances give 7 / 3 * 3 = 6. Lines raise only Calls.
    if (!call.IsLines) counts_.Triangles += std::size_t{call.Count} / 3 * call.Instances;
}

void CountingDevice::Read(const Target*, const Area&, std::span<std::byte> pixels) {
    std::ranges::fill(pixels, std::byte{0});
}

}  // namespace Graphics
