#pragma once

#include "base/geometry/BoundingBox.h"
#include "platform/engine/scene/GameObject.h"

// The box in the world around all colliders, meshes or renderers that are switched on in an object and below
// it. The origin of the world always lies in the box. Without any such component, the box is only the origin.
namespace Varnis::Engine3D::BoundsExt {

Geometry::BoundingBox CalculateColliderBounds(const ::Engine::GameObject& object);
Geometry::BoundingBox CalculateMeshBounds(const ::Engine::GameObject& object);
Geometry::BoundingBox CalculateRendererBounds(const ::Engine::GameObject& object);

}  // namespace Varnis::Engine3D::BoundsExt
