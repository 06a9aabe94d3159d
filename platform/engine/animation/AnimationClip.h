#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/engine/animation/BonePose.h"
#include "platform/engine/assets/Asset.h"

namespace Engine {

class Fields;

// A motion: the poses of some bones, frame by frame in even steps of time. Bones are identified by their
// names.
class AnimationClip final : public Asset {
public:
    float Length = 1;  // in seconds
    bool Loops = true;
    std::vector<std::string> Bones;
    // Frame by frame, a pose for each bone. The last frame is the pose at the end of the clip; in a looping
    // clip it repeats the first one.
    std::vector<BonePose> Poses;

    // Writes the pose of each bone into `poses`. `time` counts in lengths of the clip: beyond 1, looping
    // clips begin again, and others stay in their last pose.
    void Sample(double time, BonePose* poses) const;

    // Throws std::invalid_argument, with the reason, when the clip cannot be played.
    void Check() const override;
    void Describe(Fields& fields) override;
};

}  // namespace Engine
