#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/view/Renderers.h"

namespace Quen {

// Makes one figure of a skeleton and of parts that were made apart: a single mesh, which the animator of the
// skeleton moves and which is drawn at once.
//
//     AvatarBuilder builder(skeleton, store);
//     builder.Combine({{hair, head, body}});
//     scenes.Copy(*builder.Root());
//
// The figure consists of the skeleton and an object "combinedMesh", below one root at the origin of `parent`.
// It ends with the builder, as the skeleton does.
class AvatarBuilder {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    AvatarBuilder(ObjectHandle skeleton, Engine::GameObject& parent);
    ~AvatarBuilder();
    AvatarBuilder(const AvatarBuilder&) = delete;
    AvatarBuilder& operator=(const AvatarBuilder&) = delete;

    const ObjectHandle& Root() const noexcept { return root_; }
    // Null when the skeleton has none, which is an error in the log.
    const Engine::Handle<Engine::Animator>& Animator() const noexcept { return animator_; }

    // In the place of what it was made of before. Parts stay as they are, and may be switched off; each shows
    // the first FigureRenderer that it has. Their bones are those of the skeleton with the same names; what
    // the skeleton lacks is copied into it. A part without a mesh is an error in the log, and left out. An
    // exception when two bones have one name, or a bone has no place in the skeleton.
    //
    // Each part keeps its materials, unless they are merged: then the whole figure has one, a copy of `mat`
    // with the pictures of all (PackedMaterial), or the first one there is.
    void Combine(std::span<const ObjectHandle> parts, std::shared_ptr<const Engine::Material> mat = nullptr,
                 bool mergeMaterials = false);
    // What Combine() is to make of it next.
    void SetData(std::span<const ObjectHandle> parts, std::shared_ptr<const Engine::Material> mat = nullptr,
                 bool mergeMaterials = false);
    void Combine();

    void PlayAnim(std::string_view state, int layer = 0, float time = 0) const {
        if (animator_) animator_->Play(state, layer, time);
    }

private:
    ObjectHandle root_;
    const ObjectHandle skeleton_;
    const Engine::Handle<Engine::Animator> animator_;
    Engine::Handle<Engine::FigureRenderer> combined_;
    std::vector<ObjectHandle> parts_;
    std::shared_ptr<const Engine::Material> mat_;
    bool mergesMaterials_ = false;
};

}  // namespace Quen
