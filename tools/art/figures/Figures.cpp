/*
 * Builds the object trees of skeletons, parts and dressed figures. AddBones copies the skeleton
 * into objects and returns them in its order, AddSkeleton puts an animator above them, and
 * AddRenderer binds a mesh to them. Each template gets bones of its own, while the controller is
 * shared.
 */
#include "tools/art/figures/Figures.h"

#include "platform/engine/animation/Animator.h"
#include "platform/engine/view/Renderers.h"

namespace Art {

namespace {

// The bones must be in the order that the bind poses of the mesh expect, which is why callers pass
// on what AddBones returns. `farMesh` may be null.
void AddRenderer(GameObject& object, std::shared_ptr<const Engine::Mesh> mesh,
                 std::shared_ptr<const Engine::Mesh> farMesh, std::vector<Handle<GameObject>> bones) {
    const auto renderer = object.AddComponent<Engine::FigureRenderer>();
    renderer->Mesh = std::move(mesh);
    renderer->FarMesh = std::move(farMesh);
    renderer->Bones = std::move(bones);
    renderer->SetMaterials({std::make_shared<Engine::Material>()});
}

}  // namespace

FigureMaker::Handles FigureMaker::AddBones(GameObject& root) const {
    Handles bones;
    for (const Skeleton::Bone& bone : wardrobe_.Skeleton().Bones()) {
        // Works only because a parent comes before its children in the skeleton: its object is
        // already in `bones`. A bone without a parent hangs directly below the root.
        bones.push_back(scenes_.Create(bone.Name, bone.Parent ? *bones[*bone.Parent] : root));
        bones.back()->Transform().SetLocalPosition(bone.Place);
    }
    return bones;
}

FigureMaker::Handles FigureMaker::AddSkeleton(GameObject& root) const {
    root.AddComponent<Engine::Animator>()->SetController(controller_);
    return AddBones(root);
}

Handle<GameObject> FigureMaker::MakeSkeleton(Detail detail) const {
    const Handle<GameObject> root = scenes_.CreateTemplate(AssetName("skeleton", detail));
    AddSkeleton(*root);
    return root;
}

Handle<GameObject> FigureMaker::MakePart(const Wardrobe::Part& part,
                                         const std::shared_ptr<const Engine::Mesh>& mesh,
                                         const std::shared_ptr<const Engine::Mesh>& farMesh) const {
    const Handle<GameObject> root = scenes_.CreateTemplate(mesh->Name());
    // The slot "Skeleton" marks a whole outfit, which moves by itself. Other parts get bare bones
    // without an animator.
    AddRenderer(*root, mesh, farMesh, part.Slot == "Skeleton" ? AddSkeleton(*root) : AddBones(*root));
    return root;
}

std::shared_ptr<const Engine::Mesh> FigureMaker::Join(const Wardrobe::Outfit& outfit, Detail detail) const {
    std::vector<Engine::Mesh::Piece> pieces;
    for (const Wardrobe::Part* const part : outfit.Parts)
        pieces.push_back({wardrobe_.MakeMesh(*part, detail)});
    std::shared_ptr<Engine::Mesh> mesh =
        Engine::Mesh::Join(pieces, Engine::Mesh::Joined::ThingByThing, Engine::Mesh::Places::Ignored);
    mesh->SetName(AssetName(outfit.Name, detail));
    // The bones are those of the whole skeleton, whichever parts the outfit has, so its bind poses
    // fit the joined mesh.
    mesh->BindPoses = wardrobe_.Skeleton().BindPoses();
    return mesh;
}

Handle<GameObject> FigureMaker::MakeFigure(const Wardrobe::Outfit& outfit, Detail detail) const {
    const Handle<GameObject> root = scenes_.CreateTemplate(AssetName(outfit.Name, detail));
    const Handle<GameObject> skeleton = scenes_.Create(AssetName("skeleton", detail), *root);
    // The arguments may be evaluated in any order, so none of them may rely on another. The bones
    // hang below the skeleton object, beside the mesh and not above it.
    AddRenderer(*scenes_.Create("combinedMesh", *root), Join(outfit, detail),
                detail == Detail::Low ? Join(outfit, Detail::Far) : nullptr, AddSkeleton(*skeleton));
    return root;
}

}  // namespace Art
