#pragma once

#include <optional>

namespace Fight {

// How high the camera stands while it follows a runner, and how steeply it looks down at him. A jump lifts
// him on the screen, too. Whoever falls is looked after from the edge; where he lands on lower ground, it
// comes down to him once it is past the edge itself.
//
//     lookout.Begin(runner.Y);
//     lookout.Pass({.Runner = runner.Y, .Ground = groundBelow, .Least = {}}, seconds);
//     pivot.SetLocalAngles({lookout.Pitch(), yaw, 0});
//
// Heights are in metres, angles in degrees.
class Lookout {
public:
    struct Sight {
        float Runner = 0;             // his feet
        std::optional<float> Ground;  // on which he stands, or will land; none over water
        // It comes down no further, since the camera would be in the ground below it.
        std::optional<float> Least;
    };

    // He was put there.
    void Begin(float runner);
    void Pass(const Sight& sight, float seconds);
    // He cannot be seen any more. What it has begun to do, it ends.
    void Pass(float seconds) { Pass(last_, seconds); }

    float Height() const noexcept { return height_.Value; }
    float Pitch() const noexcept { return pitch_.Value; }

private:
    // Goes where it should without a jerk, and never further.
    struct Spring {
        float Value = 0;
        float Speed = 0;

        void Pull(float goal, float strength, float seconds);
    };

    void Step(float runner, float speed, float seconds);

    Sight last_;
    float ground_ = 0;  // the last one that was below him
    float haste_ = 0;   // it grows with his speed up and down
    Spring height_;
    Spring pitch_;
};

}  // namespace Fight
