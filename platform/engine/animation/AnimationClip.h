#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/animation/BonePose.h"
#include "platform/engine/assets/Asset.h"

namespace Engine {

class Fields;

// A motion: the poses of some bones, frame by frame at an even rate. Bones are known by their names.
class AnimationClip final : public Asset {
public:
    float Length = 1;  // in seconds
    bool Loops = true;
    std::vector<std::string> Bones;
    // For each frame one for each bone. The last frame stands at the end; of what loops, it is the first one
    // again.
    std::vector<BonePose> Poses;

    // A time in lengths of the clip. Beyond 1, what loops begins again and the rest stays in its last pose.
    // `poses` has room for one for each bone.
    void Sample(double time, BonePose* poses) const;

    // std::invalid_argument, with the reason, when it cannot be played.
    void Check() const override;
    void Describe(Fields& fields) override;
};

}  // namespace Engine
