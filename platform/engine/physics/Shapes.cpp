/*
 * Builds simple meshes side by side and wraps a mesh in an object that can be both seen and hit.
 * Both mesh makers add flat sides, each with vertices of its own, and then call Finish, which has
 * to come last. Create needs a mesh that is already finished, because it sizes the collider from
 * the mesh's bounds.
 */
#include "platform/engine/physics/Shapes.h"

#include <cmath>
#include <initializer_list>
#include <numbers>
#include <utility>

#include "platform/engine/scene/Scenes.h"
#include "platform/engine/view/Renderers.h"

namespace Engine::Shapes {

namespace {

constexpr Colour White = Colour::Of(0xFFFFFF);

// A flat side whose corners stand clockwise when seen from outside.
void AddSide(Mesh& mesh, const Vector3& normal, std::initializer_list<Vector3> corners) {
    const auto first = static_cast<std::uint32_t>(mesh.Vertices.size());
    for (const Vector3& corner : corners)
        mesh.Vertices.push_back({.Place = corner, .Normal = normal, .Colour = White});
    // The side becomes a fan around its first corner: four corners give the triangles 0, 1, 2 and
    // 0, 2, 3, counted from `first`.
    for (std::uint32_t i = 2; i < corners.size(); ++i)
        mesh.Triangles.insert(mesh.Triangles.end(), {first, first + i - 1, first + i});
}

// Makes one part of all indices that the mesh has by now. Sides added afterwards would be missing
// from both the part and the bounds.
void Finish(Mesh& mesh) {
    mesh.Parts = {{0, static_cast<std::uint32_t>(mesh.Triangles.size())}};
    mesh.CalculateBounds();
}

}  // namespace

std::shared_ptr<Mesh> MakeCube() {
    auto mesh = std::make_shared<Mesh>();
    const std::pair<Vector3, Vector3> sides[] = {
        {Space::Right, Space::Up}, {Space::Up, Space::Forward}, {Space::Forward, Space::Right}};
    for (const auto& [axis, along] : sides) {
        for (const Vector3& out : {axis, -axis}) {
            // `across` changes its sign together with `out`, so one order of corners is clockwise
            // from outside for both opposite sides.
            const Vector3 across = Vector3::Cross(out, along);
            AddSide(*mesh, out,
                    {(out - along - across) / 2, (out + along - across) / 2, (out + along + across) / 2,
                     (out - along + across) / 2});
        }
    }
    Finish(*mesh);
    return mesh;
}

std::shared_ptr<Mesh> MakeCylinder() {
    constexpr int count = 24;
    auto mesh = std::make_shared<Mesh>();
    const auto around = [](int i) {
        // The remainder turns step 24 back into step 0, so the last side ends exactly where the
        // first begins, without a gap from rounding.
        const float angle = static_cast<float>(i % count) * 2 * std::numbers::pi_v<float> / count;
        return Vector3(std::cos(angle), 0, std::sin(angle));
    };
    for (int i = 0; i < count; ++i) {
        const Vector3 a = around(i);
        const Vector3 b = around(i + 1);
        const auto first = static_cast<std::uint32_t>(mesh->Vertices.size());
        AddSide(*mesh, a, {a / 2 - Space::Up, a / 2 + Space::Up, b / 2 + Space::Up, b / 2 - Space::Up});
        // Different normals on both edges make the side look round.
        mesh->Vertices[first + 2].Normal = mesh->Vertices[first + 3].Normal = b;
        AddSide(*mesh, Space::Up, {Space::Up, b / 2 + Space::Up, a / 2 + Space::Up});
        AddSide(*mesh, -Space::Up, {-Space::Up, a / 2 - Space::Up, b / 2 - Space::Up});
    }
    Finish(*mesh);
    return mesh;
}

Handle<GameObject> Create(Scenes& scenes, std::string name, std::shared_ptr<const Mesh> mesh,
                          Collider::Form form) {
    const Handle<GameObject> object = scenes.Create(std::move(name));
    const auto collider = object->AddComponent<Collider>();
    collider->Shape = form;
    // Centre and size must be read before `mesh` is moved into the renderer below. A cylinder gets
    // a size of about 1, 2, 1.
    collider->Centre = (mesh->Bounds.Min + mesh->Bounds.Max) / 2;
    collider->Size = mesh->Bounds.Size();
    const auto renderer = object->AddComponent<MeshRenderer>();
    renderer->Mesh = std::move(mesh);
    renderer->SetMaterials({std::make_shared<Material>()});
    return object;
}

}  // namespace Engine::Shapes
