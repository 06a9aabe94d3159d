#pragma once

#include <cstdint>
#include <string>

#include "framework/geometry/numbers/Numbers.h"

// What tools tell of an object.
namespace Varnis::Engine3D::ResourceSnap {

// One of its animations.
struct AnimationClipInfo {
    std::string name;
    float duration = 0;  // in seconds

    std::int32_t DurationMS() const { return TruncateTo<std::int32_t>(duration * 1000); }
};

}  // namespace Varnis::Engine3D::ResourceSnap
