#include "tools/art/figures/Figures.h"

#include "platform/engine/view/Renderers.h"

namespace Art {

namespace {

using Handles = std::vector<Handle<GameObject>>;

Handles AddBones(Engine::Scenes& scenes, const Skeleton& skeleton, GameObject& root) {
    Handles bones;
    for (const Skeleton::Bone& bone : skeleton.Bones()) {
        bones.push_back(scenes.Create(bone.Name, bone.Parent ? *bones[*bone.Parent] : root));
        bones.back()->Transform().SetLocalPosition(bone.Place);
    }
    return bones;
}

void AddRenderer(GameObject& object, std::shared_ptr<const Engine::Mesh> mesh, Handles bones) {
    const auto renderer = object.AddComponent<Engine::FigureRenderer>();
    renderer->Mesh = std::move(mesh);
    renderer->Bones = std::move(bones);
    renderer->SetMaterials({std::make_shared<Engine::Material>()});
}

}  // namespace

Handle<GameObject> MakeSkeleton(Engine::Scenes& scenes, const Skeleton& skeleton, Detail detail) {
    const Handle<GameObject> root = scenes.CreateTemplate(AssetName("skeleton", detail));
    AddBones(scenes, skeleton, *root);
    return root;
}

Handle<GameObject> MakePart(Engine::Scenes& scenes, const Skeleton& skeleton,
                            const std::shared_ptr<const Engine::Mesh>& mesh) {
    const Handle<GameObject> root = scenes.CreateTemplate(mesh->Name());
    AddRenderer(*root, mesh, AddBones(scenes, skeleton, *root));
    return root;
}

Handle<GameObject> MakeFigure(Engine::Scenes& scenes, const Wardrobe& wardrobe,
                              const Wardrobe::Outfit& outfit, Detail detail) {
    std::vector<Engine::Mesh::Piece> pieces;
    for (const Wardrobe::Part* const part : outfit.Parts)
        pieces.push_back({wardrobe.MakeMesh(*part, detail)});
    const std::shared_ptr<Engine::Mesh> mesh =
        Engine::Mesh::Join(pieces, Engine::Mesh::Joined::AsOnePart, Engine::Mesh::Places::Ignored);
    mesh->SetName(AssetName(outfit.Name, detail));
    mesh->BindPoses = wardrobe.Skeleton().BindPoses();

    const Handle<GameObject> root = scenes.CreateTemplate(mesh->Name());
    const Handle<GameObject> skeleton = scenes.Create(AssetName("skeleton", detail), *root);
    AddRenderer(*scenes.Create("combinedMesh", *root), mesh,
                AddBones(scenes, wardrobe.Skeleton(), *skeleton));
    return root;
}

}  // namespace Art
