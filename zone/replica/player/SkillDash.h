#pragma once

#include "framework/core/time/TimeExpire.h"
#include "zone/data/Launches.schema.h"
#include "zone/replica/Names.h"

namespace Varnis::Game3D::Slave::Layer {

// A dash of the own player, which an action of a skill has begun. It may turn him, get faster and lead
// through the air.
class SkillDash {
public:
    SkillDash(LayerPlayer& owner, Ref<StartMove> move);

    // Goes through others even if the move itself does not.
    void SetNoneTouch(bool isNoneTouch) noexcept { isNoneTouch_ = isNoneTouch; }
    // Ends before a unit, so far from its body. 0 goes on.
    void SetMoveTarget(Ref<LayerUnit> target, float keepRange);

    // True when it is over.
    bool Update(std::int32_t intervalMS);

private:
    LayerPlayer& owner_;
    const Ref<StartMove> move_;
    const float direction_;
    float speedSEC_;
    bool isNoneTouch_ = false;
    TimeExpire<> time_;
    Ref<LayerUnit> target_;
    float keepRange_ = 0;
};

}  // namespace Varnis::Game3D::Slave::Layer
