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

// Something that lies on the device until it is destroyed. It may outlive the device.
class Resource {
public:
    virtual ~Resource() = default;
    Resource(const Resource&) = delete;
    Resource& operator=(const Resource&) = delete;

protected:
    Resource() = default;
};

class Texture : public Resource {};

// Vertices, and the triangles between them.
class Geometry : public Resource {};

class Shader : public Resource {};

// What one can draw into besides the screen.
class Target : public Resource {
public:
    // What was drawn there, once the target is finished. Of a shadow map, its depth.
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
    bool Repeats = false;  // beyond its edges; otherwise the edge goes on
};

struct TargetSettings {
    int Width = 0;
    int Height = 0;
    int Samples = 0;  // for each pixel, so that edges become smooth; as many of them as there can be
    // Keeps only the depth. Shaders compare with it instead of reading it (sampler2DShadow).
    bool IsShadowMap = false;
    bool IsSmooth = true;
};

enum class AttributeKind : std::uint8_t {
    Floats2,
    Floats3,
    Parts4,    // four bytes that mean 0 to 1
    Numbers4,  // four bytes as they are
};

// One value of a vertex. The places of the attributes in the list are their locations in the shader.
struct Attribute {
    AttributeKind Kind;
    std::uint8_t Offset;
};

struct GeometrySettings {
    std::span<const Attribute> Attributes;
    std::size_t BytesPerVertex = 0;
    std::size_t Vertices = 0;
    std::size_t Indices = 0;
    bool Changes = false;  // every frame writes it anew
};

// In GLSL, without its first line. `Blocks` and `Textures` are the names by which it calls what a DrawCall
// brings in the same order.
struct ShaderSettings {
    std::string Name;  // for messages
    std::string Vertex;
    std::string Fragment;
    std::span<const char* const> Blocks;
    std::span<const char* const> Textures;
};

// Colours are multiplied by their alpha before they are mixed. With Nothing, those that are there stay.
enum class Blend : std::uint8_t { None, Over, Add, Nothing };
enum class Depth : std::uint8_t { Ignored, Tested, Written };
enum class Hidden : std::uint8_t { Nothing, Backs, Fronts };  // fronts stand clockwise

// A part of the constants, which begins at a multiple of ConstantsStep.
struct Block {
    std::uint32_t Start = 0;
    std::uint32_t Size = 0;
};
inline constexpr std::uint32_t ConstantsStep = 256;
// No block is larger.
inline constexpr std::uint32_t BlockLimit = 16384;

struct DrawCall {
    const Graphics::Shader* Shader = nullptr;
    const Graphics::Geometry* Geometry = nullptr;
    std::uint32_t Start = 0;  // in the indices
    std::uint32_t Count = 0;
    std::uint32_t Instances = 1;
    bool IsLines = false;  // two indices are a line; otherwise three are a triangle
    Graphics::Blend Blend = Blend::None;
    Graphics::Depth Depth = Depth::Written;
    Graphics::Hidden Hidden = Hidden::Backs;
    bool IsSunk = false;          // lies a little deeper than it is, as shadows need it
    std::optional<Area> Clip;     // nothing outside changes
    std::array<Block, 4> Blocks;  // empty ones are not used
    std::array<const Texture*, 4> Textures{};
};

// The beginning of drawing: where to, and what is cleared there.
struct Pass {
    const Graphics::Target* Target = nullptr;  // null for the screen
    Area Part;
    bool ClearsDepth = true;
    std::optional<std::array<float, 4>> Colour;
};

struct Abilities {
    std::uint32_t VendorNumber = 0;  // as the machine's bus tells it; 0 when it is not known
    std::uint32_t Megabytes = 0;     // of its own memory
    bool IsSoftware = false;         // the processor draws
};

// What pictures are drawn with. Calls take effect in their order. One thread only. What does not work out on
// the device ends in std::runtime_error.
class IDevice {
public:
    virtual ~IDevice() = default;

    virtual Abilities Describe() const = 0;
    virtual bool CanShow(PixelFormat format) const = 0;

    // Their content is undefined until it is written.
    virtual std::unique_ptr<Texture> CreateTexture(const TextureSettings& settings) = 0;
    virtual std::unique_ptr<Geometry> CreateGeometry(const GeometrySettings& settings) = 0;
    virtual std::unique_ptr<Target> CreateTarget(const TargetSettings& settings) = 0;
    virtual std::unique_ptr<Shader> CreateShader(const ShaderSettings& settings) = 0;
    // No further shader comes for now, so what made them need not stay in memory.
    virtual void ReleaseCompiler() = 0;

    // The rows from `firstRow` on. Packed pictures are written as a whole.
    virtual void WriteRows(Texture& texture, int firstRow, int rows, std::span<const std::byte> pixels) = 0;
    virtual void WriteVertices(Geometry& geometry, std::size_t firstByte,
                               std::span<const std::byte> vertices) = 0;
    virtual void WriteIndices(Geometry& geometry, std::size_t first,
                              std::span<const std::uint32_t> indices) = 0;
    // In the place of those before. All blocks of the calls that follow lie in there.
    virtual void SetConstants(std::span<const std::byte> constants) = 0;

    virtual void Begin(const Pass& pass) = 0;
    virtual void Draw(const DrawCall& call) = 0;
    // Makes the picture of the target from what was drawn.
    virtual void Finish(const Target& target) = 0;
    // RGBA, rows from the bottom up. Null reads from the screen.
    virtual void Read(const Target* target, const Area& area, std::span<std::byte> pixels) = 0;
};

}  // namespace Graphics
