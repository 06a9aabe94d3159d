#include "platform/engine/assets/Mesh.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/engine/scene/Fields.h"
#include "platform/engine/view/Looks.h"

namespace Engine {

namespace {

bool Looks(const Vertex& vertex, Look look) {
    return vertex.Accent.A == static_cast<std::uint8_t>(look);
}

void PaintSkin(std::vector<Vertex>& vertices) {
    const auto face = std::find_if(vertices.begin(), vertices.end(),
                                   [](const Vertex& vertex) { return Looks(vertex, Look::Face); });
    if (face == vertices.end()) return;
    const Colour colour = face->Colour;
    for (Vertex& vertex : vertices)
        if (Looks(vertex, Look::Skin)) vertex.Colour = {colour.R, colour.G, colour.B, vertex.Colour.A};
}

}  // namespace

void Mesh::CalculateBounds() {
    Bounds = Vertices.empty() ? BoundingBox() : BoundingBox(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (const Vertex& vertex : Vertices)
        Bounds = {Vector3::Min(Bounds.Min, vertex.Place), Vector3::Max(Bounds.Max, vertex.Place)};
}

BoundingBox Mesh::BoundsOf(const Part& part) const {
    if (part.Count == 0) return {};
    BoundingBox box(BoundingBox::MaxVector3, BoundingBox::MinVector3);
    for (std::uint32_t i = part.Start; i < part.Start + part.Count; ++i) {
        const Vector3& place = Vertices[Triangles[i]].Place;
        box = {Vector3::Min(box.Min, place), Vector3::Max(box.Max, place)};
    }
    return box;
}

void Mesh::Check() const {
    const auto require = [&](bool isRight, const char* what) {
        if (!isRight) throw std::invalid_argument("The mesh " + Name() + " has " + what);
    };
    const auto isFinite = [](const Vector3& v) {
        return std::isfinite(v.X) && std::isfinite(v.Y) && std::isfinite(v.Z);
    };
    for (const std::uint32_t index : Triangles)
        require(index < Vertices.size(), "a triangle without its vertex");
    for (const Part& part : Parts)
        require(part.Count % 3 == 0 && part.Start <= Triangles.size() &&
                    part.Count <= Triangles.size() - part.Start,
                "a part without its triangles");
    for (const Vertex& vertex : Vertices) {
        require(isFinite(vertex.Place) && isFinite(vertex.Normal), "a place that is no number");
        for (std::size_t i = 0; i < vertex.Bones.size() && !BindPoses.empty(); ++i)
            require(vertex.Weights[i] == 0 || vertex.Bones[i] < BindPoses.size(),
                    "a vertex without its bone");
    }
}

void Mesh::Describe(Fields& fields) {
    fields.Block("vertices", Vertices);
    fields.Block("triangles", Triangles);
    fields.Block("parts", Parts);
    fields("bindPoses", BindPoses);
    fields("min", Bounds.Min);
    fields("max", Bounds.Max);
}

std::shared_ptr<Mesh> Mesh::Join(std::span<const Piece> pieces, Joined joined, Places places) {
    const auto mesh = std::make_shared<Mesh>();
    constexpr auto unused = static_cast<std::uint32_t>(-1);
    std::size_t vertices = 0, triangles = 0;
    for (const Piece& piece : pieces) {
        vertices += piece.Source->Vertices.size() / std::max<std::size_t>(piece.Source->Parts.size(), 1);
        triangles += piece.Source->Parts.at(piece.Part).Count;
    }
    mesh->Vertices.reserve(vertices);
    mesh->Triangles.reserve(triangles);
    std::vector<std::uint32_t> indices;  // for each vertex of the current piece, its index in the new mesh
    for (const Piece& piece : pieces) {
        const Mesh& source = *piece.Source;
        const Part part = source.Parts.at(piece.Part);
        indices.assign(source.Vertices.size(), unused);
        const auto start = static_cast<std::uint32_t>(mesh->Triangles.size());
        for (std::uint32_t i = part.Start; i < part.Start + part.Count; ++i) {
            std::uint32_t& index = indices[source.Triangles[i]];
            if (index == unused) {
                index = static_cast<std::uint32_t>(mesh->Vertices.size());
                Vertex vertex = source.Vertices[source.Triangles[i]];
                for (std::size_t bone = 0; bone < vertex.Bones.size(); ++bone) {
                    if (vertex.Bones[bone] + piece.FirstBone > 255)
                        throw std::length_error("The joined mesh has more than 256 bones");
                    vertex.Bones[bone] = static_cast<std::uint8_t>(vertex.Bones[bone] + piece.FirstBone);
                }
                if (places == Places::Applied) {
                    vertex.Place = Vector3::Transform(vertex.Place, piece.Place);
                    // The inverse and transposed matrix keeps normals perpendicular to a scaled surface.
                    const Matrix turned = Matrix::Transpose(Space::Invert(piece.Place));
                    vertex.Normal = Vector3::Normalize(Vector3::TransformNormal(vertex.Normal, turned));
                }
                mesh->Vertices.push_back(vertex);
            }
            mesh->Triangles.push_back(index);
        }
        if (joined == Joined::PartByPart || mesh->Parts.empty() || mesh->Parts.back().Thing != piece.Thing)
            mesh->Parts.push_back({start, 0, piece.Thing});
        mesh->Parts.back().Count += part.Count;
    }
    PaintSkin(mesh->Vertices);
    mesh->CalculateBounds();
    return mesh;
}

}  // namespace Engine
