#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>

#include "platform/graphics/PixelFormat.h"

namespace Graphics {

// Something on the graphics device, which is freed with this object. The object may outlive the device.
class Resource {
public:
    virtual ~Resource() = default;
    Resource(const Resource&) = delete;
    Resource& operator=(const Resource&) = delete;

protected:
    Resource() = default;
};

class Texture : public Resource {};

// Vertices, and the triangles or lines between them.
class Geometry : public Resource {};

class Shader : public Resource {};

// A picture on the device that can be drawn into, in place of the screen.
class Target : public Resource {
public:
    // What was drawn, after IDevice::Finish. For a shadow map, its depth.
    virtual const Texture& Picture() const noexcept = 0;
};

// In pixels from the bottom left.
struct Area {
    int Left = 0;
    int Bottom = 0;
    int Width = 0;
    int Height = 0;

    friend bool operator==(const Area&, const Area&) = default;
};

struct TextureSettings {
    int Width = 0;
    int Height = 0;
    PixelFormat Format = PixelFormat::Rgba8;
    bool IsSmooth = true;  // mixes neighbours when it is shown larger or smaller
    bool Repeats = false;  // beyond its edges; otherwise the pixels at the edge go on
};

struct TargetSettings {
    int Width = 0;
    int Height = 0;
    int Samples = 0;  // a pixel, which makes edges smooth; limited to what the device can
    // Keeps only the depth. Shaders compare with it instead of reading it (sampler2DShadow).
    bool IsShadowMap = false;
    bool IsSmooth = true;
};

enum class AttributeKind : std::uint8_t {
    Floats2,
    Floats3,
    Parts4,    // four bytes, each of which stands for 0 to 1
    Numbers4,  // four bytes, as whole numbers
};

// One value of a vertex. Its index in the list of attributes is its location in the shader; `Offset` is in
// bytes from the start of the vertex.
struct Attribute {
    AttributeKind Kind;
    std::uint8_t Offset;
};

struct GeometrySettings {
    std::span<const Attribute> Attributes;
    std::size_t BytesPerVertex = 0;
    std::size_t Vertices = 0;
    std::size_t Indices = 0;
    bool Changes = false;  // written anew every frame
};

// Texts in GLSL, without the "#version" line. `Blocks` and `Textures` are the shader's names for the blocks
// and textures of a DrawCall, in the same order.
struct ShaderSettings {
    std::string Name;  // for messages
    std::string Vertex;
    std::string Fragment;
    std::span<const char* const> Blocks;
    std::span<const char* const> Textures;
};

// How a colour is mixed with the one that is there. Colours have to be multiplied by their alpha already.
// `Nothing` leaves the colours as they are, for calls that write only depth.
enum class Blend : std::uint8_t { None, Over, Add, Nothing };
enum class Depth : std::uint8_t { Ignored, Tested, Written };
enum class Hidden : std::uint8_t { Nothing, Backs, Fronts };  // sides to leave out; fronts are clockwise

// A part of the constants, in bytes. `Start` is a multiple of ConstantsStep.
struct Block {
    std::uint32_t Start = 0;
    std::uint32_t Size = 0;
};
inline constexpr std::uint32_t ConstantsStep = 256;
// The largest size of a block, in bytes.
inline constexpr std::uint32_t BlockLimit = 16384;

struct DrawCall {
    const Graphics::Shader* Shader = nullptr;
    const Graphics::Geometry* Geometry = nullptr;
    std::uint32_t Start = 0;  // the first index
    std::uint32_t Count = 0;
    std::uint32_t Instances = 1;
    bool IsLines = false;  // two indices are a line; otherwise three are a triangle
    Graphics::Blend Blend = Blend::None;
    Graphics::Depth Depth = Depth::Written;
    Graphics::Hidden Hidden = Hidden::Backs;
    bool IsSunk = false;       // moves the depth back a little, so that solids cast no shadows on themselves
    std::optional<Area> Clip;  // only pixels in here change; null for the whole part of the pass
    std::array<Block, 4> Blocks;  // blocks of size 0 are not used
    std::array<const Texture*, 4> Textures{};
};

// Where the draw calls that follow go to, and what is cleared there first.
struct Pass {
    const Graphics::Target* Target = nullptr;  // null for the screen
    Area Part;
    bool ClearsDepth = true;
    std::optional<std::array<float, 4>> Colour;
};

struct Abilities {
    std::uint32_t VendorNumber = 0;  // the PCI number of the maker; 0 when unknown
    std::uint32_t Megabytes = 0;     // of the card's own memory; 0 when unknown
    bool IsSoftware = false;         // drawn by the processor, without a graphics card
};

// A graphics device. Calls take effect in their order, on one thread only. Failures of the device throw
// std::runtime_error.
class IDevice {
public:
    virtual ~IDevice() = default;

    virtual Abilities Describe() const = 0;
    virtual bool CanShow(PixelFormat format) const = 0;

    // The content of new textures, geometries and targets is undefined until it is written.
    virtual std::unique_ptr<Texture> CreateTexture(const TextureSettings& settings) = 0;
    virtual std::unique_ptr<Geometry> CreateGeometry(const GeometrySettings& settings) = 0;
    virtual std::unique_ptr<Target> CreateTarget(const TargetSettings& settings) = 0;
    virtual std::unique_ptr<Shader> CreateShader(const ShaderSettings& settings) = 0;
    // Frees the memory of the shader compiler. Call it when no further shader is needed for now.
    virtual void ReleaseCompiler() = 0;

    // Writes `rows` rows from `firstRow` on. Textures of a packed format are written as a whole.
    virtual void WriteRows(Texture& texture, int firstRow, int rows, std::span<const std::byte> pixels) = 0;
    virtual void WriteVertices(Geometry& geometry, std::size_t firstByte,
                               std::span<const std::byte> vertices) = 0;
    virtual void WriteIndices(Geometry& geometry, std::size_t first,
                              std::span<const std::uint32_t> indices) = 0;
    // Replaces all constants. The blocks of the draw calls that follow are parts of them.
    virtual void SetConstants(std::span<const std::byte> constants) = 0;

    virtual void Begin(const Pass& pass) = 0;
    virtual void Draw(const DrawCall& call) = 0;
    // Call it after the last draw call into a target. Until then, its Picture() is not up to date.
    virtual void Finish(const Target& target) = 0;
    // Copies pixels as RGBA, a byte each, with rows from the bottom up. Null reads from the screen.
    virtual void Read(const Target* target, const Area& area, std::span<std::byte> pixels) = 0;
};

}  // namespace Graphics
