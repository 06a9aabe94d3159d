#pragma once

#include "framework/core/base/Ref.h"
#include "framework/voxel/Terrain.schema.h"
#include "platform/engine/scene/GameObject.h"

namespace Art {

// Bakes what one can walk on in the scene of a course, as CourseMaker makes it. Obstacles and decoration do
// not count. `width` is the side of a cell in metres. A terrain of this data has to be built with FlipY, like
// that of any scene.
//
// Changes the layers of all objects in the scene.
Varnis::Ref<Varnis::Voxel::Data::VoxelTerrainData> BakeCourse(Engine::GameObject& course, float width);

}  // namespace Art
