#pragma once

#include "platform/engine/animation/BonePose.h"
#include "platform/lockstep/numbers/Transform3D.h"

namespace Fight {

// Where something is shown between two predicted ticks. When a prediction was wrong, the shown place moves to
// the right one within a quarter of a second.
class ShownPlace {
public:
    // A place in one tick. Something that is not here, such as a player before his rebirth, comes back at
    // once.
    struct Moment {
        int Tick = -1;
        bool IsHere = false;
        Lockstep::Transform3D Place;
    };

    // Call both before Take, with what is known by now of earlier ticks: the tick of the last Take, and the
    // one before the newest.
    void NoteTaken(const Moment& moment) { taken_ = moment; }
    void NoteBefore(const Moment& moment) { before_ = moment; }
    // Takes the newest tick. `share` tells how far the picture was on the way to the last one, from 0 to 1.
    void Take(const Moment& moment, float share);

    // The place for the next picture, `seconds` after the last one. `share` goes from 0 to 1 between two
    // ticks.
    Engine::BonePose Pass(float seconds, float share);
    // Whether the next picture can show another place.
    bool Moves() const noexcept { return gapSeconds_ > 0 || !(from_ == to_) || isNew_; }

private:
    void AddGap(const Engine::BonePose& shown, const Engine::BonePose& real);
    Engine::BonePose WithGap(const Engine::BonePose& pose) const;
    float GapSize() const;

    Moment newest_;
    Moment taken_;
    Moment before_;
    Engine::BonePose from_;
    Engine::BonePose to_;
    Engine::BonePose gap_;  // from the right place to the shown one
    float gapSeconds_ = 0;  // seconds until the gap is closed
    bool isNew_ = true;     // no picture has shown what was taken last
};

}  // namespace Fight
