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

// Places are in metres, in the space of Space.h. Triangles stand clockwise when seen from outside.
struct Vertex {
    Vector3 Place;
    Vector3 Normal;  // of length 1
    Vector2 Texture;
    Vector2 Texture2;
    Engine::Colour Colour;  // alpha tells how open the place is: 255 in the free, less in corners
    // A second colour for patterns. Alpha is the number of the pattern (Looks.h).
    Engine::Colour Accent{255, 255, 255, 0};
    // Indices into the bones of the renderer, and how much each of them counts, 255 together. Not used
    // without bones.
    std::array<std::uint8_t, 4> Bones{};
    std::array<std::uint8_t, 4> Weights{255, 0, 0, 0};

    friend bool operator==(const Vertex&, const Vertex&) = default;
};

// A surface of triangles, in parts with a material each. Stays readable. Any thread may make one; shared ones
// are not changed any more, so that whoever draws can keep a copy on the graphics device.
class Mesh final : public Asset {
public:
    struct Part {
        std::uint32_t Start = 0;  // in Triangles, where three indices are one triangle
        std::uint32_t Count = 0;
        // As Renderer::Thing, in a mesh into which many things were joined.
        std::uint32_t Thing = 0;
    };

    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Triangles;
    std::vector<Part> Parts;
    // From the mesh to each bone at rest; empty for what does not bend.
    std::vector<Matrix> BindPoses;
    BoundingBox Bounds;

    // Of all vertices. An empty mesh has an empty box at its origin.
    void CalculateBounds();
    BoundingBox BoundsOf(const Part& part) const;

    // std::invalid_argument, with the reason, when an index, part, bone or number cannot be right.
    void Check() const override;
    void Describe(Fields& fields) override;

    struct Piece {
        std::shared_ptr<const Mesh> Source;
        std::uint32_t Part = 0;
        Matrix Place = Matrix::Identity;
        std::uint8_t FirstBone = 0;  // what is added to the indices of its bones
        std::uint32_t Thing = 0;     // pieces of one follow each other
    };
    enum class Joined { PartByPart, ThingByThing };
    enum class Places { Applied, Ignored };
    // One mesh of many pieces, without bind poses. std::length_error when the bones do not fit. Hands and
    // legs (Look::Skin) get the colour of the first face.
    static std::shared_ptr<Mesh> Join(std::span<const Piece> pieces, Joined joined, Places places);

    OnDevice Device;
};

}  // namespace Engine
