#include <array>

#include "platform/engine/animation/AnimationClip.h"
#include "platform/engine/animation/AnimatorController.h"
#include "platform/engine/assets/AssetKinds.h"
#include "platform/engine/assets/AudioClip.h"
#include "platform/engine/assets/FontAsset.h"
#include "platform/engine/assets/Manifest.h"
#include "platform/engine/assets/Material.h"
#include "platform/engine/assets/Mesh.h"
#include "platform/engine/assets/PlainBytes.h"
#include "platform/engine/assets/Template.h"
#include "platform/engine/assets/Texture.h"
#include "platform/engine/puppets/PuppetPlan.h"

namespace Engine {

std::span<const AssetKind> EngineAssets() {
    static const std::array kinds = {
        AssetKind::Of<AnimationClip>("AnimationClip"),
        AssetKind::Of<AnimatorController>("AnimatorController"),
        AssetKind::Of<AudioClip>("AudioClip"),
        AssetKind::Of<FontAsset>("Font"),
        AssetKind::Of<Manifest>("Manifest"),
        AssetKind::Of<Material>("Material"),
        AssetKind::Of<Mesh>("Mesh"),
        AssetKind::Of<PlainBytes>("Bytes"),
        AssetKind::Of<PuppetPlan>("PuppetPlan"),
        AssetKind::Of<SceneTemplate>("Scene"),
        AssetKind::Of<Template>("Template"),
        AssetKind{"Texture", typeid(Texture),
                  []() -> std::shared_ptr<Asset> { return Texture::CreatePacked(); }},
    };
    return kinds;
}

}  // namespace Engine
