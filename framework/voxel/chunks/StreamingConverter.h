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

// Makes meshes of chunks, coarser chunks, and one chunk of many. A cube outside of its chunk, and a template
// that its chunk does not have, raise an Exception; so do chunks of more than 256 cubes on a side.
namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter {

// A side of a cube that one can see. In meshes Y is the height.
struct AddMeshVertexQuard {
    // In cubes.
    std::array<Geometry::Vector3, 4> vertex;
    Geometry::Vector3 normal;
    Geometry::Vector4 color;
    int colorTemplate = 0;
    // Two triangles of its corners, in the winding that shows to the outside.
    std::array<std::uint8_t, 6> triangles{};
};
using AddMeshVertex = std::function<void(const AddMeshVertexQuard& quard)>;

void ConvertToMesh(const StreamingChunk& chunk, const AddMeshVertex& callback);
Ref<StreamingMesh> ConvertToMesh(const StreamingChunk& chunk);

// Joins cubes to larger ones, whose sides are 2 to the power of `lod_num` as long. At least half of one has
// to be filled, except at the bottom, which stays closed. Level 0 is the chunk itself.
Ref<StreamingChunk> BakeChunkLOD(const Ref<StreamingChunk>& chunk, int lod_num);
// One of its cubes: what becomes of `lod` cubes on a side, the lowest of which is (sx, sy, sz). Null for
// none.
Ref<StreamingCube> CombineCubeLOD(const Array3D<const StreamingCube*>& srcGrid, int sx, int sy, int sz,
                                  int lod);

// Puts chunks side by side. A missing one raises an ArgumentException, and so does a cube that finds no place
// in the new chunk.
Ref<StreamingChunk> CombineChunkLOD(const Array3D<Ref<StreamingChunk>>& chunks,
                                    const Geometry::Size3D& newChunkSize, const Text& newUUID);

}  // namespace Varnis::Voxel::StreamingVoxel::Data::StreamingConverter
