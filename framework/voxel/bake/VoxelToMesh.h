#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <vector>

#include "base/geometry/Location2D.h"
#include "base/geometry/Vector3.h"
#include "framework/core/base/Ref.h"
#include "framework/core/threading/Task.h"
#include "framework/voxel/terrain/VoxelTerrain3D.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/scene/GameObject.h"

namespace Varnis::Engine3D::Voxel {

// A part of the mesh of a terrain: a box for each of some layers that lie close together, in their colours.
struct VoxelChunk {
    std::vector<Geometry::Vector3> vertices;
    std::vector<::Engine::Colour> colors32;
    std::vector<Geometry::Vector3> normals;
    std::vector<std::uint32_t> triangles;
    // Where the mesh stands.
    Geometry::Vector3 position;
    // The first cell of this part.
    Geometry::Location2D sliceLocation;

    std::shared_ptr<::Engine::Mesh> GetMesh() const;
};

// Shows a terrain in a scene. X is X, heights are Y, and the last row of the terrain stands at Z = 0. So a
// terrain that was made from a scene with FlipY lies over that scene, moved by ResourceStartX along X and by
// ResourceStartY along Z.
namespace VoxelToMesh {

using Varnis::Voxel::Data::VoxelLayer;
using Varnis::Voxel::Data::VoxelTerrain3D;

// How many cells a chunk has on each side.
inline constexpr int CHUNK_SLICE = 32;
inline constexpr int CUBE_VERTICES_COUNT = 24;

// A box from the origin to (grid, grid, grid).
std::shared_ptr<::Engine::Mesh> CreateVoxelCube(float grid);

// Calls `cb` for each part of a chunk; a part has up to 2400 layers.
void BakeVoxelChunkLayers(const ::Engine::Mesh& cube, const VoxelTerrain3D& terrain,
                          const Geometry::Location2D& sliceLocation, std::span<VoxelLayer* const> layers,
                          const std::function<void(VoxelChunk part)>& cb);

// Returns all parts of all chunks, in any order. They are made at the same time on other threads, which call
// `onload` for each part as soon as it is done. A chunk that fails is logged, and the others are returned all
// the same.
std::vector<VoxelChunk> BakeVoxelChunkMeshs(const Ref<VoxelTerrain3D>& terrain);
Task<std::vector<VoxelChunk>> BakeVoxelChunkMeshsAsync(Ref<VoxelTerrain3D> terrain,
                                                       std::function<void(const VoxelChunk&)> onload);

// Copies `voxelTemp` for a layer, with the size and the colour of that. The copy shows `sharedMesh`, which
// comes from CreateVoxelCube(1), and stands one cell further along Z than the layer in a chunk.
::Engine::Handle<::Engine::GameObject> CreateVoxelLayerInstancing(
    const VoxelLayer& layer, const std::shared_ptr<const ::Engine::Mesh>& sharedMesh,
    const ::Engine::GameObject& voxelTemp);
// Makes such a copy for each layer, below a new object.
::Engine::Handle<::Engine::GameObject> CreateVoxelTerrainInstancing(const VoxelTerrain3D& terrain,
                                                                    const ::Engine::GameObject& voxelTemp);

}  // namespace VoxelToMesh
}  // namespace Varnis::Engine3D::Voxel
