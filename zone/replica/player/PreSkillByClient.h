#pragma once

#include <optional>

#include "zone/replica/units/UnitSkillAction.h"

namespace Orbel::Data::Message {
struct UnitAxisAction;
}

namespace Varnis::Game3D::Slave::Layer {

// A skill that the own player plays here before the server does. It dashes, turns to its target, and lets the
// stick steer it or break it off. Actions that take the player to his target are left to the server.
class PreSkillByClient : public UnitSkillAction {
public:
    PreSkillByClient(LayerPlayer& player, const Ref<SkillState>& state);

    void onLaunch(const Ref<UnitLaunchSkillEvent>& e) override;
    void onStop() override;

    // Null if the stick is not used.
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
    // Null if there is no target, or if it is the player himself.
    Ref<LayerUnit> target_;
    // Where the stick steers the player.
    std::optional<Vector2> moveTo_;
    // The last direction in which the stick makes the player look.
    std::optional<float> faceTo_;
};

}  // namespace Varnis::Game3D::Slave::Layer
