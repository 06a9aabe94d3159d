#pragma once

#include "zone/data/moves/SkillClock.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/UnitPart.h"

namespace Varnis::Game3D::Slave::Layer {

// A skill of a unit, and how far it has cooled down.
class SkillState : public UnitPart, public Orbel::Data::Helper::SkillClock {
public:
    // Ready to be used.
    SkillState(Ref<SkillTemplate> data, LayerUnit& owner) : UnitPart(owner), SkillClock(std::move(data)) {}

    SkillActiveState ActiveState() const noexcept { return state_; }
    bool IsActive() const noexcept;
    // Does not cool down meanwhile.
    bool IsPauseOnDeactive() const noexcept { return state_ == SkillActiveState::DeactiveAndPause; }
    // How fast its last use plays.
    float ActionSpeed() const noexcept { return actionSpeed_; }

    // Whether the unit can use it now.
    bool TryLaunch() const;

    // What the server tells, besides what the clock takes.
    void Launch(const UnitLaunchSkillEvent& evt);
    void SetActive(SkillActiveState state) noexcept { state_ = state; }

    void Update(std::int32_t intervalMS);

private:
    float actionSpeed_ = 1;
    SkillActiveState state_ = SkillActiveState::Active;
};

}  // namespace Varnis::Game3D::Slave::Layer
