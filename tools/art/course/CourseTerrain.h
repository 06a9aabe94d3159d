#pragma once

#include "framework/core/base/Ref.h"
#include "framework/voxel/Terrain.schema.h"
#include "platform/engine/scene/GameObject.h"

namespace Art {

// What one can walk on in the scene of a course, as CourseMaker makes it and bundles keep it. What moves
// there and what only lies around does not count. Cells are as long as `width`. A terrain has to be built
// with FlipY, as that of any scene.
//
// The objects of the scene change their layers.
Varnis::Ref<Varnis::Voxel::Data::VoxelTerrainData> BakeCourse(Engine::GameObject& course, float width);

}  // namespace Art
