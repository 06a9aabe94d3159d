/*
 * Gathers what tools show about one object: its name, and its voxel box, particle effect and
 * animations where these are found.
 */
#include "framework/engine/tools/ResourceSnap.h"

#include "framework/engine/tools/EngineExtensions.h"
#include "framework/engine/tools/VoxelAABB.h"

namespace Varnis::Engine3D::ResourceSnap {

ObjectResourceInfo ObjectResourceInfo::GetObjectInfo(const ::Engine::GameObject& object) {
    ObjectResourceInfo info;
    info.name = object.Name();
    if (const auto voxel = object.FindComponent<VoxelAABB>()) info.voxel = voxel->GetBounds();
    ParticlesInfo effect;
    // The call writes into a local, so when it answers false info.effect stays unset instead of
    // holding zeros.
    if (EngineExtensions::TryGetParticleDuration(object, effect.duration, effect.effectLoop))
        info.effect = effect;
    ::Engine::Handle<::Engine::Animator> animator;
    std::vector<AnimationClipInfo> clips;
    if (EngineExtensions::TryGetAnimatorStates(object, animator, clips)) info.animations = std::move(clips);
    return info;
}

}  // namespace Varnis::Engine3D::ResourceSnap
