#pragma once

#include "framework/core/collections/ArrayList.h"
#include "framework/voxel/Chunks.schema.h"

namespace Varnis::Voxel::StreamingVoxel::Data {

// Every element is written as a structure of its own, numbers too.
template <class Archive>
void StreamingMesh::io(Archive& archive) {
    const auto structure = [&](auto& value) { archive.Struct(value); };
    archive.UTF(UUID);
    archive.List(vertices, structure);
    archive.List(colors, structure);
    archive.List(colorsID, structure);
    archive.List(uv, structure);
    archive.List(normals, structure);
    archive.List(triangles, structure);
}

}  // namespace Varnis::Voxel::StreamingVoxel::Data
