/*
 * Works out the bounds of renderers in the world, manages their materials and builds the squares
 * of a sheet. Mesh and figure renderers pass the box of their mesh through Around. Materials stay
 * shared until they are first asked for through Materials, which then swaps in copies.
 */
#include "platform/engine/view/Renderers.h"

#include "platform/engine/scene/Fields.h"

namespace Engine {

BoundingBox Renderer::Around(const BoundingBox& box, const Matrix& place) {
    const Vector3 middle = Vector3::Transform((box.Min + box.Max) / 2, place);
    const Vector3 half = (box.Max - box.Min) / 2;
    const auto reach = [&](float x, float y, float z) {
        return std::abs(x) * half.X + std::abs(y) * half.Y + std::abs(z) * half.Z;
    };
    // Absolute values make the new box hold all corners of the turned one. Half sizes of 2, 1 and
    // 0, turned by 90 degrees about Z, become 1, 2 and 0.
    const Vector3 around{reach(place.M11, place.M21, place.M31), reach(place.M12, place.M22, place.M32),
                         reach(place.M13, place.M23, place.M33)};
    return {middle - around, middle + around};
}

void Renderer::SetMaterials(std::vector<std::shared_ptr<Material>> materials) {
    materials_ = std::move(materials);
    // The new list may be shared with other renderers, so the next call of Materials copies it
    // again.
    hasOwn_ = false;
}

const std::vector<std::shared_ptr<Material>>& Renderer::Materials() {
    // Copies only on the first call after SetMaterials, so changes by the caller stay with this
    // renderer. Later calls return the same copies, and null entries stay null.
    if (!std::exchange(hasOwn_, true))
        for (auto& material : materials_)
            if (material) material = std::make_shared<Material>(*material);
    return materials_;
}

void Renderer::Describe(Fields& fields) {
    fields("materials", materials_);
    fields("sortingOrder", SortingOrder);
    fields("castsShadow", CastsShadow);
    fields("receivesShadow", ReceivesShadow);
    fields("values", Values);
    fields("thing", Thing);
    fields("bakedLight", BakedLight);
    fields("liveLight", LiveLight);
}

void Renderer::LightMapPlace::Describe(Fields& fields) {
    fields("index", Index);
    fields("scaleOffset", ScaleOffset);
}

BoundingBox MeshRenderer::Bounds() const {
    return Around(Mesh ? Mesh->Bounds : BoundingBox(), Object().Transform().ToWorld());
}

void MeshRenderer::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("mesh", Mesh);
    fields("farMesh", FarMesh);
}

// Enlarged by half of the mesh on each side, which is enough for outstretched arms and legs, and for jumps in
// clips.
BoundingBox FigureRenderer::Bounds() const {
    BoundingBox box = Mesh ? Mesh->Bounds : BoundingBox();
    // Taken before Min and Max move. A side from 0 to 2 becomes -1 to 3, twice as long.
    const Vector3 half = box.Size() / 2;
    box.Min = box.Min - half;
    box.Max = box.Max + half;
    return Around(box, Object().Transform().ToWorld());
}

void FigureRenderer::Describe(Fields& fields) {
    Renderer::Describe(fields);
    fields("mesh", Mesh);
    fields("farMesh", FarMesh);
    fields("bones", Bones);
}

void Sheet::AddSquare(const Matrix& place, const Vector4& part, const Colour& tint) {
    // Points against the object's Forward, towards viewers who look along it.
    const Vector3 normal = Vector3::Normalize(-place.Backward());
    // Taken before the corners are added, so the indices below refer to this square: the second
    // one in an empty sheet starts at 4.
    const auto first = static_cast<std::uint32_t>(Vertices.size());
    // From the bottom left by way of the top left to the bottom right. The part holds left,
    // bottom, width and height, so x and y of 1 reach its far edges.
    for (const auto& [x, y] : {std::pair(0.0f, 0.0f), {0.0f, 1.0f}, {1.0f, 1.0f}, {1.0f, 0.0f}})
        Vertices.push_back({.Place = Vector3::Transform({x - 0.5f, y - 0.5f, 0}, place),
                            .Normal = normal,
                            .Texture = {part.X + part.Z * x, part.Y + part.W * y},
                            .Texture2 = {},
                            .Colour = tint});
    // Two triangles that share the diagonal from corner 0 to corner 2 and run the same way round.
    for (const std::uint32_t corner : {0u, 1u, 2u, 0u, 2u, 3u}) Triangles.push_back(first + corner);
}

}  // namespace Engine
