#pragma once

#include "framework/core/base/Ref.h"
#include "framework/voxel/Terrain.schema.h"
#include "framework/voxel/models/ModelFile.h"

namespace Varnis::Voxel::Models {

// Makes the source of a terrain from a model. The model's lowest corner is the origin, and a voxel is `unit`
// long. Voxels that touch in a column become one layer with the colour of the uppermost. Rows keep their
// order, so the terrain has to be built without FlipY. Raises ArgumentException if the model is larger than
// any terrain.
Ref<Data::VoxelTerrainData> MakeSourceGrid(const ModelFile& file, float unit = 1);

}  // namespace Varnis::Voxel::Models
