#pragma once

#include <memory>
#include <string>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

using Engine::GameObject;
using Engine::Handle;

// Templates of what figures consist of, as bundles bring them. In all of them the bones are named like those
// of the skeleton and stand at rest.

// What animators move: an object with the bones below it and nothing to see.
Handle<GameObject> MakeSkeleton(Engine::Scenes& scenes, const Skeleton& skeleton, Detail detail);

// One part with bones of its own, named like the mesh, which Wardrobe::MakeMesh made.
Handle<GameObject> MakePart(Engine::Scenes& scenes, const Skeleton& skeleton,
                            const std::shared_ptr<const Engine::Mesh>& mesh);

// Somebody who is dressed: below the object stand the skeleton and "combinedMesh", which draws all parts at
// once.
Handle<GameObject> MakeFigure(Engine::Scenes& scenes, const Wardrobe& wardrobe,
                              const Wardrobe::Outfit& outfit, Detail detail);

}  // namespace Art
