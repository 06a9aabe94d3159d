#include "app/core/figures/AvatarBuilder.h"

#include <optional>
#include <utility>

#include "app/core/Log.h"
#include "app/core/figures/BoneIndex.h"
#include "app/core/figures/PackedMaterial.h"
#include "framework/core/base/Exceptions.h"
#include "platform/engine/scene/Scenes.h"

namespace Quen {

using Engine::FigureRenderer;
using Engine::GameObject;
using Engine::Mesh;

namespace {

// Vertices name their bones by one byte.
constexpr std::size_t kMostBones = 256;

// Collects what the mesh of a figure will consist of.
class Pattern {
public:
    explicit Pattern(GameObject& skeleton) : skeleton_(skeleton) {}

    void Add(const FigureRenderer& part) {
        if (bones_.size() + part.Bones.size() > kMostBones)
            throw Varnis::InvalidOperationException("The figure has too many bones");
        const auto firstBone = static_cast<std::uint8_t>(bones_.size());
        for (const auto& bone : part.Bones) bones_.push_back(skeleton_.Find(*bone));
        // From far away, a part without a coarse mesh is drawn with its fine one.
        const bool hasFar = part.FarMesh && part.FarMesh->Parts.size() == part.Mesh->Parts.size();
        hasFar_ = hasFar_ || hasFar;
        const auto& materials = part.SharedMaterials();
        for (std::uint32_t i = 0; i < part.Mesh->Parts.size(); ++i) {
            near_.push_back({.Source = part.Mesh, .Part = i, .FirstBone = firstBone});
            far_.push_back({.Source = hasFar ? part.FarMesh : part.Mesh, .Part = i, .FirstBone = firstBone});
            materials_.push_back(
                materials.empty() ? nullptr : materials[std::min<std::size_t>(i, materials.size() - 1)]);
        }
    }

    // With `mergeMaterials`, the whole mesh has one material: a copy of `mat`, or the first one when `mat` is
    // null.
    void Finish(const GameObject& root, FigureRenderer& renderer, bool mergeMaterials,
                const Engine::Material* mat) {
        std::optional<PackedMaterial> packed;
        if (mergeMaterials && mat) packed.emplace(*mat, materials_);
        std::vector<Engine::Matrix> bindPoses;
        bindPoses.reserve(bones_.size());
        const Engine::Matrix& toWorld = root.Transform().ToWorld();
        for (const auto& bone : bones_) bindPoses.push_back(toWorld * bone->Transform().ToLocal());
        const auto join = [&](const std::vector<Mesh::Piece>& pieces) {
            const std::shared_ptr<Mesh> mesh =
                Mesh::Join(pieces, Mesh::Joined::PartByPart, Mesh::Places::Ignored);
            mesh->SetName(root.Name());
            mesh->BindPoses = bindPoses;
            if (packed) packed->Fit(*mesh);
            if (mergeMaterials && !mesh->Parts.empty())
                mesh->Parts = {{0, static_cast<std::uint32_t>(mesh->Triangles.size())}};
            return mesh;
        };
        renderer.Mesh = join(near_);
        renderer.FarMesh = hasFar_ ? join(far_) : nullptr;
        renderer.Bones = std::move(bones_);
        if (packed) materials_ = {packed->Material()};
        renderer.SetMaterials(std::move(materials_));
    }

private:
    BoneIndex skeleton_;
    std::vector<Engine::Handle<GameObject>> bones_;
    std::vector<std::shared_ptr<Engine::Material>> materials_;
    std::vector<Mesh::Piece> near_;
    std::vector<Mesh::Piece> far_;
    bool hasFar_ = false;
};

}  // namespace

AvatarBuilder::AvatarBuilder(ObjectHandle skeleton, GameObject& parent)
    : root_(parent.Home().Create("AvatarBuilder", parent)),
      skeleton_(std::move(skeleton)),
      animator_(skeleton_->FindComponent<Engine::Animator>(Engine::Search::Everything)),
      combined_(parent.Home().Create("combinedMesh", *root_)->AddComponent<FigureRenderer>()) {
    skeleton_->Transform().SetParent(root_.Get(), Engine::Stays::PlaceBelowParent);
    skeleton_->SetActive(true);
    if (!animator_) Log().Error(skeleton_->Name() + "上找不到动画控制器");
}

AvatarBuilder::~AvatarBuilder() {
    if (root_) root_->Destroy();
}

void AvatarBuilder::Combine(std::span<const ObjectHandle> parts, std::shared_ptr<const Engine::Material> mat,
                            bool mergeMaterials) {
    SetData(parts, std::move(mat), mergeMaterials);
    Combine();
}

void AvatarBuilder::SetData(std::span<const ObjectHandle> parts, std::shared_ptr<const Engine::Material> mat,
                            bool mergeMaterials) {
    parts_.assign(parts.begin(), parts.end());
    mat_ = std::move(mat);
    mergesMaterials_ = mergeMaterials;
}

void AvatarBuilder::Combine() {
    // The mesh is bound to its bones as they stand now.
    if (animator_) animator_->PutAtRest();
    Pattern pattern(*skeleton_);
    for (const ObjectHandle& part : parts_) {
        const auto shown = part ? part->FindComponent<FigureRenderer>(Engine::Search::Everything) : nullptr;
        if (!shown) continue;
        if (shown->Mesh)
            pattern.Add(*shown);
        else
            Log().Error("------------- " + part->Name() + " 的sharedMesh是空的");
    }
    pattern.Finish(*root_, *combined_, mergesMaterials_, mat_.get());
    if (animator_) animator_->Rebind();
}

}  // namespace Quen
