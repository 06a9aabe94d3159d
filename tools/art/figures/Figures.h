#pragma once

#include <memory>

#include "platform/engine/animation/AnimatorController.h"
#include "platform/engine/scene/Scenes.h"
#include "tools/art/figures/Wardrobe.h"

namespace Art {

using Engine::GameObject;
using Engine::Handle;

// Makes templates of what figures consist of, as bundles bring them. In all templates, the bones are named
// like those of the skeleton and stand at rest.
class FigureMaker {
public:
    // All skeletons get `controller`. `scenes` and `wardrobe` have to outlive this object.
    FigureMaker(Engine::Scenes& scenes, const Wardrobe& wardrobe,
                std::shared_ptr<Engine::AnimatorController> controller)
        : scenes_(scenes), wardrobe_(wardrobe), controller_(std::move(controller)) {}

    // "h_skeleton": an animator with the bones below it and nothing to see.
    Handle<GameObject> MakeSkeleton(Detail detail) const;
    // "h_GoHoodie": one part with bones of its own, and with an animator if it is a whole outfit.
    // Wardrobe::MakeMesh makes the meshes. `farMesh` is for figures that are far away, and may be null.
    Handle<GameObject> MakePart(const Wardrobe::Part& part, const std::shared_ptr<const Engine::Mesh>& mesh,
                                const std::shared_ptr<const Engine::Mesh>& farMesh = nullptr) const;
    // "h_Pip": a dressed figure. Below the object stand a skeleton and "combinedMesh", which draws all parts
    // at once. A figure for battles ("l_Pip") shows Detail::Far when it is far away.
    Handle<GameObject> MakeFigure(const Wardrobe::Outfit& outfit, Detail detail) const;

private:
    using Handles = std::vector<Handle<GameObject>>;

    std::shared_ptr<const Engine::Mesh> Join(const Wardrobe::Outfit& outfit, Detail detail) const;
    Handles AddBones(GameObject& root) const;
    Handles AddSkeleton(GameObject& root) const;

    Engine::Scenes& scenes_;
    const Wardrobe& wardrobe_;
    const std::shared_ptr<Engine::AnimatorController> controller_;
};

}  // namespace Art
