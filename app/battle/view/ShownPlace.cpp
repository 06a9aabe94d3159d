#include "app/battle/view/ShownPlace.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/lockstep/numbers/Floats.h"

namespace Fight {

using Engine::BonePose;
using Engine::Quaternion;
using Engine::Vector3;

namespace {

constexpr float ClosingSeconds = 0.25f;
// Metres. Something that gets farther in one tick was put there.
constexpr float LongestWay = 3;
// Metres. A wider gap does not come from a wrong prediction, and closes at once.
constexpr float WidestGap = 8;

BonePose PoseOf(const Lockstep::Transform3D& place) {
    return {ToVector(place.Position), ToQuaternion(place.Rotation), Vector3(1)};
}

}  // namespace

void ShownPlace::Take(const Moment& moment, float share) {
    const bool hasWay = before_.Tick == moment.Tick - 1 && before_.IsHere && moment.IsHere;
    const bool stays = moment.Place == newest_.Place && (!hasWay || before_.Place == moment.Place);
    const Moment former = std::exchange(newest_, moment);
    if (stays && !Moves()) return;

    const BonePose formerFrom = from_, formerTo = to_;
    to_ = PoseOf(moment.Place);
    from_ = hasWay ? PoseOf(before_.Place) : to_;
    const bool wasPutThere = Vector3::Distance(from_.Position, to_.Position) > LongestWay;
    if (wasPutThere) from_ = to_;
    isNew_ = true;

    if (wasPutThere || !former.IsHere || !moment.IsHere) {
        gapSeconds_ = 0;
    } else if (moment.Tick == former.Tick) {
        if (!(formerFrom == from_ && formerTo == to_))
            AddGap(BonePose::Mix(formerFrom, formerTo, share), BonePose::Mix(from_, to_, share));
    } else if (taken_.Tick == former.Tick) {
        if (!taken_.IsHere)
            gapSeconds_ = 0;
        else if (!(taken_.Place == former.Place))
            AddGap(formerTo, PoseOf(taken_.Place));
    }
}

void ShownPlace::AddGap(const BonePose& shown, const BonePose& real) {
    const float speed = gapSeconds_ > 0 ? GapSize() / gapSeconds_ : 0;
    const BonePose seen = WithGap(shown);
    gap_.Position = seen.Position - real.Position;
    gap_.Rotation = Quaternion::Conjugate(real.Rotation) * seen.Rotation;
    // The gap closes no slower than before, so that many corrections do not keep it open.
    gapSeconds_ = speed > 0 ? std::min(GapSize() / speed, ClosingSeconds) : ClosingSeconds;
    if (GapSize() < 1e-4f || gap_.Position.Length() > WidestGap) gapSeconds_ = 0;
}

BonePose ShownPlace::WithGap(const BonePose& pose) const {
    if (gapSeconds_ <= 0) return pose;
    return {pose.Position + gap_.Position, Quaternion::Normalize(pose.Rotation * gap_.Rotation), pose.Scale};
}

// The size of the gap in metres. Half a turn counts as one metre.
float ShownPlace::GapSize() const {
    return gap_.Position.Length() + std::sqrt(std::max(0.0f, 1 - gap_.Rotation.W * gap_.Rotation.W));
}

BonePose ShownPlace::Pass(float seconds, float share) {
    if (gapSeconds_ > 0) {
        gap_ = BonePose::Mix(gap_, {}, std::min(seconds / gapSeconds_, 1.0f));
        gapSeconds_ -= seconds;
    }
    isNew_ = false;
    return WithGap(BonePose::Mix(from_, to_, share));
}

}  // namespace Fight
