#pragma once

#include <optional>

#include "zone/replica/units/UnitSkillAction.h"

namespace Orbel::Data::Message {
struct UnitAxisAction;
}

namespace Varnis::Game3D::Slave::Layer {

// A skill that the own player plays here first: it dashes, turns to its target and lets the stick steer it or
// break it off. Where an action takes him to its target, the server moves him.
class PreSkillByClient : public UnitSkillAction {
public:
    PreSkillByClient(LayerPlayer& player, const Ref<SkillState>& state);

    void onLaunch(const Ref<UnitLaunchSkillEvent>& e) override;
    void onStop() override;

    // Null for no stick.
    void controlMoveTo(const UnitAxisAction* axis);

protected:
    std::int32_t FirstActionIndex() const override;
    void EndAction() override;
    void BeginAction(const UnitActionData& action) override;
    void PlayAction(const UnitActionData& action, std::int32_t intervalMS) override;
    void doKeyFrame(const UnitActionData_KeyFrame& frame) override;

private:
    std::optional<Vector2> TargetPos() const;

    LayerPlayer& player_;
    // Null for nobody, and for himself.
    Ref<LayerUnit> target_;
    // Where the stick steers him.
    std::optional<Vector2> moveTo_;
    // Where it has him look last.
    std::optional<float> faceTo_;
};

}  // namespace Varnis::Game3D::Slave::Layer
