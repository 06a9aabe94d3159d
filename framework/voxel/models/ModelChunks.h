#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "base/geometry/Location3D.h"
#include "base/geometry/Vector3.h"
#include "framework/io/Properties.h"
#include "framework/io/stream/IInputStream.h"

// The chunks of a model file. Each has a head, a content that depends on its kind, and other chunks inside.
// Broken data raises an Exception that names the chunks around it.
namespace Varnis::Voxel::Models {

class SceneGraph;

// One chunk of a file. Chunks of unknown kinds are kept without their content.
class Chunk {
public:
    Chunk() = default;
    Chunk(const Chunk&) = delete;
    Chunk& operator=(const Chunk&) = delete;
    virtual ~Chunk() = default;

    // Reads the id of the next chunk and makes a chunk of that kind; Read reads the rest. Null if no chunk
    // follows.
    static std::unique_ptr<Chunk> TryPickChunk(IO::IInputStream& input);
    void Read(IO::IInputStream& input);

    // Four letters.
    std::string ChunkID;
    std::vector<std::unique_ptr<Chunk>> Children;

    // All children of one kind, in their order.
    template <class D>
    std::vector<D*> GetChildren() const {
        std::vector<D*> found;
        for (const auto& child : Children)
            if (auto* const wanted = dynamic_cast<D*>(child.get())) found.push_back(wanted);
        return found;
    }
    // The first child of one kind. Null if there is none.
    template <class D>
    D* GetChild() const {
        for (const auto& child : Children)
            if (auto* const wanted = dynamic_cast<D*>(child.get())) return wanted;
        return nullptr;
    }

    virtual std::string ToString() const { return ChunkID; }

protected:
    virtual void ReadContent(IO::IInputStream&, std::int32_t /*size*/) {}
    // Called when all children have been read. Not called for a chunk without children.
    virtual void InitChildren() {}
};

class DummyChunk : public Chunk {
protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// ---- Models

struct Cube {
    std::uint8_t X;
    std::uint8_t Y;
    std::uint8_t Z;
    std::uint8_t ColorIndex;

    std::string ToString() const;
};

struct Color {
    std::uint8_t R = 0;
    std::uint8_t G = 0;
    std::uint8_t B = 0;
    std::uint8_t A = 0;

    std::uint32_t RGBA() const noexcept;
    std::uint32_t ARGB() const noexcept;
    std::string ToString() const;
    friend bool operator==(const Color&, const Color&) = default;
};

class ChunkPack : public Chunk {
public:
    std::int32_t NumModels = 0;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

class ChunkSize : public Chunk {
public:
    std::int32_t SizeX = 0;
    std::int32_t SizeY = 0;
    std::int32_t SizeZ = 0;

    std::string ToString() const override;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

class ChunkXYZI : public Chunk {
public:
    std::vector<Cube> Voxels;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// The colour of each ColorIndex.
class ChunkRGBA : public Chunk {
public:
    std::array<Color, 256> Palette;

    // The palette for files that have none.
    static std::unique_ptr<ChunkRGBA> Default();

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// One model of a file. Its chunks belong to the file.
struct Model {
    const ChunkSize* Size = nullptr;
    const ChunkXYZI* XYZI = nullptr;
};

// ---- Materials and layers

enum class MaterialType : std::int32_t { Diffuse, Metal, Glass, Emit };

// A material as old files have it.
class ChunkMATT : public Chunk {
public:
    std::int32_t ID = 0;
    MaterialType MattType = MaterialType::Diffuse;
    float MaterialWeight = 0;
    bool IsPlastic = false;
    bool IsRoughness = false;
    bool IsSpecular = false;
    bool IsIOR = false;
    bool IsAttenuation = false;
    bool IsPower = false;
    bool IsGlow = false;
    bool IsTotalPower = false;
    std::vector<float> NormalizedPropertyValue;

    std::string ToString() const override;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// Chunks that newer files have beside their models.
class ExtensionChunk : public Chunk {};

class ChunkMaterial : public ExtensionChunk {
public:
    std::int32_t MaterialID = 0;
    Properties MaterialAttributes;
    MaterialType Type = MaterialType::Diffuse;
    float Weight = 0;
    float Rough = 0;
    float Spec = 0;
    float Ior = 0;
    float Att = 0;
    float Flux = 0;
    float Plastic = 0;

    std::string ToString() const override;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

class ChunkLayer : public ExtensionChunk {
public:
    std::int32_t LayerID = 0;
    Properties LayerAttributes;
    std::int32_t ReservedID = 0;
    Text Name;
    bool IsHidden = false;

    std::string ToString() const override;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// ---- Nodes of the scene, which name each other by their numbers

class SceneNode : public ExtensionChunk {
public:
    std::int32_t NodeID = 0;
    Properties NodeAttributes;

    std::string ToString() const override;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// Turns by right angles, and may mirror. Each row has a single 1 or -1.
struct Rotation {
    std::array<Geometry::Vector3, 3> Rows{Geometry::Vector3::UnitX, Geometry::Vector3::UnitY,
                                          Geometry::Vector3::UnitZ};

    // Bits 0 and 1 are the column of the first row, bits 2 and 3 that of the second one; the third row takes
    // the column that is left. Bits 4, 5 and 6 tell which rows are negative.
    static Rotation FromByte(std::uint8_t bits);

    Geometry::Vector3 Turn(const Geometry::Vector3& vector) const;
    std::string ToString() const;
};

class ChunkTransformNode : public SceneNode {
public:
    struct Frame {
        Properties FrameAttributes;
        Models::Rotation Rotation;
        Geometry::Location3D Translation;
    };

    std::int32_t ChildNodeID = 0;
    std::int32_t ReservedID = 0;
    std::int32_t LayerID = 0;
    std::vector<Frame> Frames;

    // These come from the first frame. Without frames, the node neither moves nor turns.
    Geometry::Location3D Translation() const {
        return Frames.empty() ? Geometry::Location3D() : Frames[0].Translation;
    }
    Models::Rotation Rotation() const { return Frames.empty() ? Models::Rotation() : Frames[0].Rotation; }

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

class ChunkGroupNode : public SceneNode {
public:
    std::vector<std::int32_t> ChildrenID;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

class ChunkShapeNode : public SceneNode {
public:
    struct ShapeModel {
        std::int32_t ModelID = 0;
        Properties NodeAttributes;

        std::string ToString() const;
    };
    std::vector<ShapeModel> Models;

protected:
    void ReadContent(IO::IInputStream& input, std::int32_t size) override;
};

// ---- The whole file

class ChunkMain : public Chunk {
public:
    ChunkMain();
    ~ChunkMain() override;

    std::vector<Model> Models;
    // The palette of the file, or the default one. Null if the chunk has no children.
    const ChunkRGBA* Palette = nullptr;
    std::vector<ChunkMATT*> Materials;
    // Null if the file has no scene.
    std::unique_ptr<SceneGraph> Scene;

    // How many voxels the models have. In a scene, each model counts as often as it stands there.
    std::int64_t TotalVoxelCount = 0;

protected:
    void InitChildren() override;

private:
    std::unique_ptr<ChunkRGBA> defaultPalette_;
};

}  // namespace Varnis::Voxel::Models
