#pragma once

#include <vector>

#include "framework/core/time/TimeExpire.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/SkillState.h"

namespace Varnis::Game3D::Slave::Layer {

// What is allowed or special during an action, or after one of its key frames.
struct SkillActionFlags {
    bool IsControlMoveable = false;  // the player can move the unit
    bool IsControlFaceable = false;
    bool IsCancelableBySkill = false;
    bool IsCancelableByMove = false;
    bool IsNoneBlock = false;
    bool IsNoneTouch = false;
    bool IsFaceToTarget = false;

    SkillActionFlags() = default;
    // `from` is an action or a key frame.
    template <class Source>
    explicit SkillActionFlags(const Source& from)
        : IsControlMoveable(from.IsControlMoveable),
          IsControlFaceable(from.IsControlFaceable),
          IsCancelableBySkill(from.IsCancelableBySkill),
          IsCancelableByMove(from.IsCancelable),
          IsNoneBlock(from.IsNoneBlock),
          IsNoneTouch(from.IsNoneTouch),
          IsFaceToTarget(from.IsFaceToTarget) {}

    friend bool operator==(const SkillActionFlags&, const SkillActionFlags&) = default;
};

// A skill that a unit plays: its actions, one after the other. The server decides their effects; here only
// their times and flags count. PreSkillByClient, for the own player, also shows movements at once. Times are
// in milliseconds.
class UnitSkillAction {
public:
    explicit UnitSkillAction(Ref<SkillState> state) : state_(std::move(state)) {}
    UnitSkillAction(const UnitSkillAction&) = delete;
    UnitSkillAction& operator=(const UnitSkillAction&) = delete;
    virtual ~UnitSkillAction() = default;

    const Ref<SkillState>& State() const noexcept { return state_; }
    const SkillTemplate& SkillData() const { return *state_->Data(); }
    LayerUnit& Owner() const { return state_->Owner(); }
    // Null before onLaunch.
    const Ref<UnitLaunchSkillEvent>& LaunchEvent() const noexcept { return launch_; }

    bool IsDone() const noexcept { return isDone_; }
    float FastActionRate() const;
    std::int32_t TotalTimeMS() const noexcept { return total_.TotalTimeMS(); }
    // The time of each action that was launched.
    const std::vector<std::int32_t>& ActionTimeArray() const noexcept { return actionTimesMS_; }
    // The share of the total time that has passed, 0..1.
    float ExpirePercent() const noexcept { return total_.Amount(); }

    // The index of the first action of this use, and of the present one.
    std::int32_t ActionStepIndex() const;
    std::int32_t CurrentActionIndex() const noexcept { return currentIndex_; }
    // Both null between two actions.
    const Ref<UnitActionData>& CurrentAction() const noexcept { return current_; }
    Text CurrentActionName() const { return current_ ? current_->ActionName() : nullptr; }
    const SkillActionFlags& Flags() const noexcept { return flags_; }

    // Raises IndexOutOfRangeException if the skill does not have the action.
    virtual void onLaunch(const Ref<UnitLaunchSkillEvent>& e);
    // The server has changed to a later action.
    void onUnitSkillActionChangeEvent(std::int32_t actionIndex);
    void onUpdate(std::int32_t intervalMS);
    virtual void onStop() { Finish(); }

protected:
    // The index of the first action.
    virtual std::int32_t FirstActionIndex() const { return ActionStepIndex(); }
    // Called before each action begins, when the one before it, if any, is over.
    virtual void EndAction() {}
    // Called when an action begins.
    virtual void BeginAction(const UnitActionData& /*action*/) {}
    // Called in each update, after the key frames.
    virtual void PlayAction(const UnitActionData& /*action*/, std::int32_t /*intervalMS*/) {}
    // Overrides must call this function.
    virtual void doKeyFrame(const UnitActionData_KeyFrame& frame);

    void Finish() noexcept {
        isDone_ = true;
        total_.End();
    }

private:
    bool NextAction(std::int32_t index);

    Ref<SkillState> state_;
    Ref<UnitLaunchSkillEvent> launch_;
    std::vector<std::int32_t> actionTimesMS_;
    // Whether the times come from the launch message, not from the actions.
    bool hasOwnTimes_ = false;
    TimeExpire<> total_{0};

    // The actions that are still to come, as indices in the queue of the skill: the next one, and the end.
    int next_ = 0;
    int end_ = 0;
    Ref<UnitActionData> current_;
    std::int32_t currentIndex_ = 0;
    std::int32_t currentTimeMS_ = 0;
    std::int32_t currentPassMS_ = 0;
    // Key frames that an earlier action did not reach are played as well.
    Orbel::Data::Helper::PopupKeyFrames<UnitActionData_KeyFrame> frames_;
    SkillActionFlags flags_;
    bool isDone_ = false;
};

}  // namespace Varnis::Game3D::Slave::Layer
