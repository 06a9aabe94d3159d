/*
 * Plays a clip by mixing the two frames around a time; Sample relies on the layout that Check
 * enforces, since without poses its frame count would wrap around.
 */
#include "platform/engine/animation/AnimationClip.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "platform/engine/scene/Fields.h"

namespace Engine {

void AnimationClip::Sample(double time, BonePose* poses) const {
    const std::size_t bones = Bones.size();
    if (bones == 0) return;
    const auto share = static_cast<float>(Loops ? time - std::floor(time) : std::clamp(time, 0.0, 1.0));
    const std::size_t last = Poses.size() / bones - 1;
    // With 5 frames, last is 4: a looping clip at time 1.3 has share 0.3 and place 1.2, so frame 1
    // is mixed with 20 percent of frame 2.
    const float place = share * static_cast<float>(last);
    const std::size_t frame = std::min(static_cast<std::size_t>(place), last);
    const BonePose* const now = &Poses[frame * bones];
    const BonePose* const next = &Poses[std::min(frame + 1, last) * bones];
    const float between = place - static_cast<float>(frame);
    for (std::size_t i = 0; i < bones; ++i) poses[i] = BonePose::Mix(now[i], next[i], between);
}

void AnimationClip::Check() const {
    const bool isWhole = Bones.empty() ? Poses.empty() : !Poses.empty() && Poses.size() % Bones.size() == 0;
    if (!isWhole) throw std::invalid_argument("The clip " + Name() + " lacks poses for its bones");
    // Written as a negation so that NaN fails too.
    if (!(Length > 0) || !std::isfinite(Length))
        throw std::invalid_argument("The clip " + Name() + " takes no time");
}

void AnimationClip::Describe(Fields& fields) {
    fields("length", Length);
    fields("loops", Loops);
    fields("bones", Bones);
    fields("poses", Poses);
}

}  // namespace Engine
