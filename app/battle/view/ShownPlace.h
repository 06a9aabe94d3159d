#pragma once

#include "platform/engine/animation/BonePose.h"
#include "platform/lockstep/numbers/Transform3D.h"

namespace Fight {

// Where something is on the screen, between two ticks of a match that may turn out differently. What was
// shown then goes over into the truth within a quarter of a second.
class ShownPlace {
public:
    // A place in one tick. What is not here, as somebody before his rebirth, comes back all at once.
    struct Moment {
        int Tick = -1;
        bool IsHere = false;
        Lockstep::Transform3D Place;
    };

    // What is known of earlier ticks, before Take: of the last one that was taken, as it is now, and of the
    // one before the newest.
    void NoteTaken(const Moment& moment) { taken_ = moment; }
    void NoteBefore(const Moment& moment) { before_ = moment; }
    // The newest tick. `share` tells how far the picture was on the way to the last one.
    void Take(const Moment& moment, float share);

    // Where it is, after so many seconds. Between two ticks, `share` goes from 0 to 1.
    Engine::BonePose Pass(float seconds, float share);
    // Whether the next picture can show it elsewhere.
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
    Engine::BonePose gap_;  // from the truth to the picture
    float gapSeconds_ = 0;  // until it is closed
    bool isNew_ = true;     // no picture has shown what was taken last
};

}  // namespace Fight
