#pragma once

#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "platform/engine/animation/Animator.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/view/Renderers.h"

namespace Quen {

// Makes one figure of a skeleton and of separate parts: a single mesh, which the animator of the skeleton
// moves, and which is drawn in one go.
//
//     AvatarBuilder builder(skeleton, store);
//     builder.Combine({{hair, head, body}});
//     scenes.Copy(*builder.Root());
//
// The figure consists of the skeleton and an object "combinedMesh", below one root at the origin of `parent`.
// The figure and the skeleton are destroyed with the builder.
class AvatarBuilder {
public:
    using ObjectHandle = Engine::Handle<Engine::GameObject>;

    AvatarBuilder(ObjectHandle skeleton, Engine::GameObject& parent);
    ~AvatarBuilder();
    AvatarBuilder(const AvatarBuilder&) = delete;
    AvatarBuilder& operator=(const AvatarBuilder&) = delete;

    const ObjectHandle& Root() const noexcept { return root_; }
    // Null, with an error in the log, when the skeleton has no animator.
    const Engine::Handle<Engine::Animator>& Animator() const noexcept { return animator_; }

    // Makes the figure anew. Parts are not changed, and may be inactive; each shows the first FigureRenderer
    // that it has. Their bones are those of the skeleton with the same names; missing ones are copied into
    // the skeleton. A part without a mesh is left out, with an error in the log. Raises an exception when two
    // bones have the same name, or a bone has no place in the skeleton.
    //
    // Each part keeps its materials, unless `mergeMaterials` is true. Then the whole figure has one material:
    // a copy of `mat` with the pictures of all parts (PackedMaterial), or the first one of the parts when
    // `mat` is null.
    void Combine(std::span<const ObjectHandle> parts, std::shared_ptr<const Engine::Material> mat = nullptr,
                 bool mergeMaterials = false);
    // Sets what the next Combine() makes the figure of.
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
