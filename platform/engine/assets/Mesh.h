#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "platform/engine/assets/Asset.h"
#include "platform/engine/assets/Colour.h"
#include "platform/engine/assets/OnDevice.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

using Varnis::Geometry::BoundingBox;

// Places are in metres, in the space of Space.h. The corners of a triangle stand clockwise when seen from
// outside.
struct Vertex {
    Vector3 Place;
    Vector3 Normal;  // of length 1
    Vector2 Texture;
    Vector2 Texture2;
    Engine::Colour Colour;  // alpha: how much light reaches the place; 255 in the open, less in corners
    // A second colour for patterns. Alpha is the number of the pattern (Looks.h).
    Engine::Colour Accent{255, 255, 255, 0};
    // Indices into the bones of the renderer, and their weights, which add up to 255. Not used in meshes
    // without bones.
    std::array<std::uint8_t, 4> Bones{};
    std::array<std::uint8_t, 4> Weights{255, 0, 0, 0};

    friend bool operator==(const Vertex&, const Vertex&) = default;
};

// A surface of triangles, in parts with a material each. Its data stays readable. Any thread may make a mesh.
// Do not change it once it is shared, since the graphics device has a copy.
class Mesh final : public Asset {
public:
    struct Part {
        std::uint32_t Start = 0;  // index into Triangles, where three are one triangle
        std::uint32_t Count = 0;
        // See Renderer::Thing; in a mesh into which several of them were joined.
        std::uint32_t Thing = 0;
    };

    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Triangles;
    std::vector<Part> Parts;
    // For each bone, the matrix from the mesh to the bone at rest. Empty for a mesh that does not bend.
    std::vector<Matrix> BindPoses;
    BoundingBox Bounds;

    // Sets Bounds to the box around all vertices. The box of an empty mesh is empty and lies at the origin.
    void CalculateBounds();
    BoundingBox BoundsOf(const Part& part) const;

    // Throws std::invalid_argument, with the reason, when an index, a part, a bone or a number cannot be
    // right.
    void Check() const override;
    void Describe(Fields& fields) override;

    struct Piece {
        std::shared_ptr<const Mesh> Source;
        std::uint32_t Part = 0;
        Matrix Place = Matrix::Identity;
        std::uint8_t FirstBone = 0;  // added to the indices of its bones
        std::uint32_t Thing = 0;     // pieces with the same one stand side by side
    };
    enum class Joined { PartByPart, ThingByThing };
    enum class Places { Applied, Ignored };
    // Joins pieces into one mesh, without bind poses. Throws std::length_error when there would be more than
    // 256 bones. Hands and legs (Look::Skin) get the colour of the first face.
    static std::shared_ptr<Mesh> Join(std::span<const Piece> pieces, Joined joined, Places places);

    OnDevice Device;
};

}  // namespace Engine
