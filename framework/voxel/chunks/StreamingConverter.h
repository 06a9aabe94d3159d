#pragma once

#include <array>
#include <cstdint>
#include <functional>

#include "base/geometry/Size3D.h"
#include "base/geometry/Vector3.h"
#include "base/geometry/Vector4.h"
#include "framework/core/base/Ref.h"
#include "framework/core/base/Text.h"
#include "framework/core/collections/ArrayND.h"
#include "framework/voxel/Chunks.schema.h"

// Makes meshes of chunks, coarser chunks, and one chunk out of many. Raises an Exception for a cube outside
// of its chunk, for a template that its chunk does not have, and for chunks of more than 256 cubes on a side.
namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter {

// A visible side of a cube. In meshes Y is the height.
struct AddMeshVertexQuard {
    // The corners, with the side of a cube as the unit.
    std::array<Geometry::Vector3, 4> vertex;
    Geometry::Vector3 normal;
    Geometry::Vector4 color;
    int colorTemplate = 0;
    // Two triangles of these corners, wound so that they show to the outside.
    std::array<std::uint8_t, 6> triangles{};
};
using AddMeshVertex = std::function<void(const AddMeshVertexQuard& quard)>;

void ConvertToMesh(const StreamingChunk& chunk, const AddMeshVertex& callback);
Ref<StreamingMesh> ConvertToMesh(const StreamingChunk& chunk);

// Joins cubes to larger ones, whose sides are 2 to the power of `lod_num` times as long. At least half of a
// larger cube has to be filled, except at the bottom, which stays closed. Level 0 is the chunk itself.
Ref<StreamingChunk> BakeChunkLOD(const Ref<StreamingChunk>& chunk, int lod_num);
// Joins `lod` cubes on each side to a single one. (sx, sy, sz) is the lowest of them. Null if too few are
// filled.
Ref<StreamingCube> CombineCubeLOD(const Array3D<const StreamingCube*>& srcGrid, int sx, int sy, int sz,
                                  int lod);

// Puts chunks side by side into a new one. Raises ArgumentException if a chunk is missing, or if a cube does
// not fit into the new chunk.
Ref<StreamingChunk> CombineChunkLOD(const Array3D<Ref<StreamingChunk>>& chunks,
                                    const Geometry::Size3D& newChunkSize, const Text& newUUID);

}  // namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter
