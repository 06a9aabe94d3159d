#pragma once

#include "framework/core/time/TimeExpire.h"
#include "zone/data/Launches.schema.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// A dash that a skill of the own player has begun. It may turn the player, get faster, and lead through the
// air.
class SkillDash {
public:
    SkillDash(LayerPlayer& owner, Ref<StartMove> move);

    // Lets the dash go through other units even if its own data do not.
    void SetNoneTouch(bool isNoneTouch) noexcept { isNoneTouch_ = isNoneTouch; }
    // Ends the dash at this distance (metres) from the body of a unit. With 0 it does not end there.
    void SetMoveTarget(Ref<LayerUnit> target, float keepRange);

    // True when the dash is over.
    bool Update(std::int32_t intervalMS);

    bool IsEnd() const noexcept { return time_.IsEnd(); }
    // How long the dash takes unless it reaches a target.
    std::int32_t TotalTimeMS() const noexcept { return time_.TotalTimeMS(); }
    // How far the player has got, in a straight line.
    float TotalDistance() const noexcept { return totalDistance_; }

private:
    LayerPlayer& owner_;
    const Ref<StartMove> move_;
    const float direction_;
    const Vector3 startPos_;
    float speedSEC_;
    bool isNoneTouch_ = false;
    TimeExpire<> time_;
    Ref<LayerUnit> target_;
    float keepRange_ = 0;
    float totalDistance_ = 0;
};

}  // namespace Varnis::Game3D::Slave::Layer
