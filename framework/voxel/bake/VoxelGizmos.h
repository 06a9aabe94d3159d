#pragma once

#include "platform/engine/scene/GameObject.h"

// Simple shapes with which one checks by eye what lies where in a scene. Each stands on height 0 and has a
// collider.
namespace Varnis::Engine3D::Voxel::VoxelGizmos {

using ::Engine::GameObject;
using ::Engine::Handle;
using ::Engine::Scenes;

Handle<GameObject> CreateVoxelCylinder(Scenes& scenes, float radius, float height);
// `w` along X and `h` along Z.
Handle<GameObject> CreateVoxelRect(Scenes& scenes, float w, float h, float height);
// The same, turned by so many degrees.
Handle<GameObject> CreateVoxelStrip(Scenes& scenes, float w, float h, float direction, float height);

}  // namespace Varnis::Engine3D::Voxel::VoxelGizmos
