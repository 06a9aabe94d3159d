#pragma once

#include "framework/core/base/Ref.h"
#include "framework/voxel/Terrain.schema.h"
#include "framework/voxel/models/ModelFile.h"

namespace Varnis::Voxel::Models {

// A model as the source of a terrain. Its lowest corner is the origin, and a voxel is as long as `unit`.
// Those that touch in a column become one layer, which has the colour of the uppermost. The rows keep their
// order, so the terrain is built without FlipY. An ArgumentException for a model that is larger than any
// terrain.
Ref<Data::VoxelTerrainData> MakeSourceGrid(const ModelFile& file, float unit = 1);

}  // namespace Varnis::Voxel::Models
