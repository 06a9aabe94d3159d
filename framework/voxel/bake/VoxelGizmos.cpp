#include "framework/voxel/bake/VoxelGizmos.h"

#include <utility>

#include "platform/engine/physics/Shapes.h"

namespace Varnis::Engine3D::Voxel::VoxelGizmos {

using ::Engine::Collider;
using Geometry::Vector3;

namespace {

// `mesh` lies around the origin and is 1 wide.
Handle<GameObject> Create(Scenes& scenes, const char* name, std::shared_ptr<::Engine::Mesh> mesh,
                          Collider::Form form, const Vector3& size) {
    for (::Engine::Vertex& vertex : mesh->Vertices)
        vertex.Place = {vertex.Place.X * size.X, vertex.Place.Y < 0 ? 0 : size.Y, vertex.Place.Z * size.Z};
    mesh->CalculateBounds();
    return ::Engine::Shapes::Create(scenes, name, std::move(mesh), form);
}

}  // namespace

Handle<GameObject> CreateVoxelCylinder(Scenes& scenes, float radius, float height) {
    return Create(scenes, "cylinder", ::Engine::Shapes::MakeCylinder(), Collider::Form::Capsule,
                  {2 * radius, height, 2 * radius});
}

Handle<GameObject> CreateVoxelRect(Scenes& scenes, float w, float h, float height) {
    return Create(scenes, "box", ::Engine::Shapes::MakeCube(), Collider::Form::Box, {w, height, h});
}

Handle<GameObject> CreateVoxelStrip(Scenes& scenes, float w, float h, float direction, float height) {
    const Handle<GameObject> strip = CreateVoxelRect(scenes, w, h, height);
    strip->Transform().SetLocalRotation(::Engine::Space::Euler({0, direction, 0}));
    return strip;
}

}  // namespace Varnis::Engine3D::Voxel::VoxelGizmos
