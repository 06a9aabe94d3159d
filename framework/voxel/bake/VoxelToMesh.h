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

// A box for each of some layers that lie close together, in their colours.
struct VoxelChunk {
    std::vector<Geometry::Vector3> vertices;
    std::vector<::Engine::Colour> colors32;
    std::vector<Geometry::Vector3> normals;
    std::vector<std::uint32_t> triangles;
    // Where the mesh stands.
    Geometry::Vector3 position;
    // Its first cell.
    Geometry::Location2D sliceLocation;

    std::shared_ptr<::Engine::Mesh> GetMesh() const;
};

// Shows a terrain in a scene: X is X, heights are Y, and the last row of the terrain stands at Z = 0. So one
// that was made of a scene with FlipY lies over it, moved by ResourceStartX along X and by ResourceStartY
// along Z.
namespace VoxelToMesh {

using Varnis::Voxel::Data::VoxelLayer;
using Varnis::Voxel::Data::VoxelTerrain3D;

// The cells on a side of a chunk.
inline constexpr int CHUNK_SLICE = 32;
inline constexpr int CUBE_VERTICES_COUNT = 24;

// A box from the origin to (grid, grid, grid).
std::shared_ptr<::Engine::Mesh> CreateVoxelCube(float grid);

// Calls `cb` for each part of a chunk; a part has up to 2400 layers.
void BakeVoxelChunkLayers(const ::Engine::Mesh& cube, const VoxelTerrain3D& terrain,
                          const Geometry::Location2D& sliceLocation, std::span<VoxelLayer* const> layers,
                          const std::function<void(VoxelChunk part)>& cb);

// All parts of all chunks, in any order. They are made at the same time, on other threads, where `onload`
// hears of each as soon as it is there. The log tells which chunks failed; the others are there all the same.
std::vector<VoxelChunk> BakeVoxelChunkMeshs(const Ref<VoxelTerrain3D>& terrain);
Task<std::vector<VoxelChunk>> BakeVoxelChunkMeshsAsync(Ref<VoxelTerrain3D> terrain,
                                                       std::function<void(const VoxelChunk&)> onload);

// A copy of `voxelTemp` for a layer, as large and with the same colour. It takes the mesh of
// CreateVoxelCube(1), and stands one cell further along Z than the layer in a chunk.
::Engine::Handle<::Engine::GameObject> CreateVoxelLayerInstancing(
    const VoxelLayer& layer, const std::shared_ptr<const ::Engine::Mesh>& sharedMesh,
    const ::Engine::GameObject& voxelTemp);
// One for each layer, below a new object.
::Engine::Handle<::Engine::GameObject> CreateVoxelTerrainInstancing(const VoxelTerrain3D& terrain,
                                                                    const ::Engine::GameObject& voxelTemp);

}  // namespace VoxelToMesh
}  // namespace Varnis::Engine3D::Voxel
