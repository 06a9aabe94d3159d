#pragma once

#include "platform/engine/scene/GameObject.h"

// Simple shapes for checking by eye where things lie in a scene. Each stands on height 0 and has a collider.
namespace Varnis::Engine3D::Voxel::VoxelGizmos {

using ::Engine::GameObject;
using ::Engine::Handle;
using ::Engine::Scenes;

Handle<GameObject> CreateVoxelCylinder(Scenes& scenes, float radius, float height);
// `w` along X and `h` along Z.
Handle<GameObject> CreateVoxelRect(Scenes& scenes, float w, float h, float height);
// As CreateVoxelRect, turned by `direction` degrees.
Handle<GameObject> CreateVoxelStrip(Scenes& scenes, float w, float h, float direction, float height);

}  // namespace Varnis::Engine3D::Voxel::VoxelGizmos
