#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "framework/engine/tools/ResourceSnap.h"
#include "platform/engine/animation/Animator.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/effects/ParticleSystem.h"
#include "platform/engine/scene/Component.h"

namespace Varnis::Engine3D {

// Describes its object for developers: its effect, its animations and its bones.
class ResourceInfo final : public ::Engine::Component {
public:
    using Component::Component;

    // These four are known from the first frame on.
    float EffectDurationTime = 0;  // in seconds
    bool EffectLoop = false;
    std::vector<ResourceSnap::AnimationClipInfo> AnimateStates;
    ::Engine::Handle<::Engine::Animator> OwnerAnimator;

    // These two are known from the first Refresh on. They are null when the object has none.
    ::Engine::Handle<::Engine::ParticleSystem> OwnerParticleSystem;
    std::shared_ptr<::Engine::Material> OwnerMaterial;

    // Describes the object as it is now.
    void Refresh();
    const std::string& ToString() const noexcept { return info_; }

    // A picture of a copy of the object, seen from the side to which Forward leads. Without a graphics device
    // the picture is transparent black.
    static std::shared_ptr<::Engine::Texture> GetAssetPreview(const ::Engine::GameObject& object,
                                                              int width = 128, int height = 128,
                                                              const Geometry::Vector4& backColor = {0, 0, 0,
                                                                                                    1});
    // The box around all meshes that are on. Min is above Max when there are none. Figures do not count.
    static Geometry::BoundingBox GetAssetBounds(const ::Engine::GameObject& object);

private:
    void OnStart() override;

    std::string info_;
};

}  // namespace Varnis::Engine3D
