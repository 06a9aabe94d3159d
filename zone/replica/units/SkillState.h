#pragma once

#include "zone/data/moves/SkillClock.h"
#include "zone/messages/UnitEvents.schema.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/UnitPart.h"

namespace Varnis::Game3D::Slave::Layer {

// A skill of a unit, and how far it has cooled down.
class SkillState : public UnitPart, public Orbel::Data::Helper::SkillClock {
public:
    // The skill is ready to be used.
    SkillState(Ref<SkillTemplate> data, LayerUnit& owner) : UnitPart(owner), SkillClock(std::move(data)) {}

    SkillActiveState ActiveState() const noexcept { return state_; }
    bool IsActive() const noexcept;
    // Whether the skill does not cool down while it is inactive.
    bool IsPauseOnDeactive() const noexcept { return state_ == SkillActiveState::DeactiveAndPause; }
    // The speed at which the last use is played; 1 is the normal one.
    float ActionSpeed() const noexcept { return actionSpeed_; }

    // Whether the unit can use the skill now.
    bool TryLaunch() const;

    // Messages of the server, in addition to those for the SkillClock.
    void Launch(const UnitLaunchSkillEvent& evt);
    void SetActive(SkillActiveState state) noexcept { state_ = state; }

    void Update(std::int32_t intervalMS);

private:
    float actionSpeed_ = 1;
    SkillActiveState state_ = SkillActiveState::Active;
};

}  // namespace Varnis::Game3D::Slave::Layer
