#pragma once

#include <memory>
#include <string>

#include "platform/engine/assets/Mesh.h"
#include "platform/engine/physics/Collider.h"
#include "platform/engine/scene/GameObject.h"

// Simple visible objects, for tools. Each call makes a new white mesh, which may be changed until it is
// shown.
namespace Engine::Shapes {

// Around the origin, with sides of 1. Each side has four vertices of its own.
std::shared_ptr<Mesh> MakeCube();
// Upright around the origin, with a radius of 0.5 and a height of 2.
std::shared_ptr<Mesh> MakeCylinder();

// An object that shows a mesh, with a collider of this form around it.
Handle<GameObject> Create(Scenes& scenes, std::string name, std::shared_ptr<const Mesh> mesh,
                          Collider::Form form);

}  // namespace Engine::Shapes
