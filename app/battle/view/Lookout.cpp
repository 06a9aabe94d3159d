#include "app/battle/view/Lookout.h"

#include <algorithm>
#include <cmath>

namespace Fight {

void Lookout::Spring::Pull(float goal, float strength, float seconds) {
    const float way = Value - goal, push = (Speed + strength * way) * seconds;
    const float rest = std::exp(-strength * seconds);
    Value = goal + (way + push) * rest;
    Speed = (Speed - strength * push) * rest;
}

void Lookout::Begin(float runner) {
    last_ = {.Runner = runner, .Ground = runner, .Least = {}};
    ground_ = runner;
    height_ = {runner, 0};
    pitch_ = {};
    haste_ = 0;
}

// In short steps, so that the result is the same at any frame rate.
void Lookout::Pass(const Sight& sight, float seconds) {
    constexpr float longest = 1.0f / 120, longestFrame = 0.5f;
    const float before = last_.Runner;
    last_ = sight;
    if (sight.Ground) ground_ = *sight.Ground;
    const float speed = seconds > 0 ? (sight.Runner - before) / seconds : 0;
    const int steps = std::max(static_cast<int>(std::ceil(std::min(seconds, longestFrame) / longest)), 1);
    for (int i = 1; i <= steps; ++i)
        Step(std::lerp(before, sight.Runner, static_cast<float>(i) / static_cast<float>(steps)), speed,
             seconds / static_cast<float>(steps));
}

void Lookout::Step(float runner, float speed, float seconds) {
    // The camera rises by half of a jump, or more when the runner would get over 1.3 metres above it.
    constexpr float share = 0.5f, highest = 1.3f;
    const float above = std::max(runner - ground_, 0.0f);
    float goal = ground_ + std::max(above * share, above - highest);
    if (last_.Least) goal = std::max(goal, std::min(*last_.Least, height_.Value));

    // The camera is faster when the runner is fast, as above a trampoline. On the way down it is never much
    // faster than he is.
    constexpr float softest = 12, haste = 0.8f, quickestDown = 8, growth = 10;
    haste_ += (std::abs(speed) * haste - haste_) * (1 - std::exp(-growth * seconds));
    const float strength = softest + haste_;
    const float longestWayDown = std::max(quickestDown, -speed) * 2 / strength;
    const Spring before = height_;
    height_.Pull(std::max(goal, height_.Value - longestWayDown), strength, seconds);
    // Metres a second, per second. The camera may stop at once, but sets off softly.
    constexpr float hardest = 180;
    const float change = height_.Speed - before.Speed, most = hardest * seconds;
    if (height_.Speed * change > 0 && std::abs(change) > most) {
        height_.Speed = before.Speed + std::copysign(most, change);
        height_.Value = before.Value + (before.Speed + height_.Speed) / 2 * seconds;
    }

    // The deeper the runner is, the more steeply the camera looks down, so that he stays in the lower half of
    // the picture. Whoever only comes down from a jump is lower than the camera for a moment, too; to look
    // down and up again would toss it.
    constexpr float steepest = 58, half = 1.5f, turning = 28, jump = 0.3f;
    const float below = std::max(height_.Value - jump - runner, 0.0f);
    pitch_.Pull(steepest * (1 - std::exp2(-below / half)), turning, seconds);
}

}  // namespace Fight
