#pragma once

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/GameObject.h"

// The box around all that is switched on in an object and below it, in the world. The world's origin always
// lies in it; without any such component, it is all that there is.
namespace Varnis::Engine3D::BoundsExt {

Geometry::BoundingBox CalculateColliderBounds(const ::Engine::GameObject& object);
Geometry::BoundingBox CalculateMeshBounds(const ::Engine::GameObject& object);
Geometry::BoundingBox CalculateRendererBounds(const ::Engine::GameObject& object);

}  // namespace Varnis::Engine3D::BoundsExt
