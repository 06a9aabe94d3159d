#pragma once

#include <filesystem>

#include "framework/core/base/Ref.h"
#include "framework/voxel/Terrain.schema.h"

// What one can walk on in the scene of a course, out of its bundle: "build/art/res/scene/meadow.ab". What
// moves there and what only lies around does not count. Cells are as long as `width`.
Varnis::Ref<Varnis::Voxel::Data::VoxelTerrainData> BakeCourse(const std::filesystem::path& bundle,
                                                              float width);
