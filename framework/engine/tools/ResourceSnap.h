#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "base/geometry/BoundingBox.h"
#include "base/geometry/numbers/Numbers.h"

namespace Engine {
class GameObject;
}

// What tools tell about an object.
namespace Varnis::Engine3D::ResourceSnap {

// An animation of the object.
struct AnimationClipInfo {
    std::string name;
    float duration = 0;  // in seconds

    std::int32_t DurationMS() const { return TruncateTo<std::int32_t>(duration * 1000); }
};

// All particle systems of the object together.
struct ParticlesInfo {
    float duration = 0;  // in seconds
    bool effectLoop = false;

    std::int32_t DurationMS() const { return TruncateTo<std::int32_t>(duration * 1000); }
};

struct ObjectResourceInfo {
    std::string name;
    // The part of the scene that becomes a landscape of voxels.
    std::optional<Geometry::BoundingBox> voxel;
    std::optional<ParticlesInfo> effect;
    std::optional<std::vector<AnimationClipInfo>> animations;

    static ObjectResourceInfo GetObjectInfo(const ::Engine::GameObject& object);
};

}  // namespace Varnis::Engine3D::ResourceSnap
