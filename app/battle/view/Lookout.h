#pragma once

#include <optional>

namespace Fight {

// Tells how high the camera stands while it follows a runner, and how steeply it looks down at him. It rises
// by only a part of his jumps. When he falls, it looks after him from the edge. When he lands on lower
// ground, it comes down as soon as it is past the edge itself.
//
//     lookout.Begin(runner.Y);
//     lookout.Pass({.Runner = runner.Y, .Ground = groundBelow, .Least = {}}, seconds);
//     pivot.SetLocalAngles({lookout.Pitch(), yaw, 0});
//
// Heights are in metres, angles in degrees.
class Lookout {
public:
    struct Sight {
        float Runner = 0;             // the height of his feet
        std::optional<float> Ground;  // the height of the ground below him; empty over water
        // The camera comes down no further than this, since it would be in the ground.
        std::optional<float> Least;
    };

    // Begins at a runner who was put at this height.
    void Begin(float runner);
    void Pass(const Sight& sight, float seconds);
    // For a runner who is no longer seen: ends the motion that has begun.
    void Pass(float seconds) { Pass(last_, seconds); }

    float Height() const noexcept { return height_.Value; }
    float Pitch() const noexcept { return pitch_.Value; }

private:
    // Moves a value to its goal without a jerk, and never past it.
    struct Spring {
        float Value = 0;
        float Speed = 0;

        void Pull(float goal, float strength, float seconds);
    };

    void Step(float runner, float speed, float seconds);

    Sight last_;
    float ground_ = 0;  // the height of the last ground below the runner
    float haste_ = 0;   // grows with the runner's speed up or down
    Spring height_;
    Spring pitch_;
};

}  // namespace Fight
