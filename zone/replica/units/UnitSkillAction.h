#pragma once

#include <vector>

#include "framework/core/time/TimeExpire.h"
#include "zone/data/SkillTemplates.schema.h"
#include "zone/data/moves/PopupKeyFrames.h"
#include "zone/replica/Names.h"
#include "zone/replica/units/SkillState.h"

namespace Varnis::Game3D::Slave::Layer {

// What a unit may do and suffer during an action, or from one of its key frames on.
struct SkillActionFlags {
    bool IsControlMoveable = false;  // by its player
    bool IsControlFaceable = false;
    bool IsCancelableBySkill = false;
    bool IsCancelableByMove = false;
    bool IsNoneBlock = false;
    bool IsNoneTouch = false;
    bool IsFaceToTarget = false;

    SkillActionFlags() = default;
    // Of an action or a key frame.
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

// A skill that a unit plays: its actions, one after the other. Here the server decides what they do, and only
// their times and flags count; the own player derives from it what shows at once. Times are in milliseconds.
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
    // Of each action that was launched.
    const std::vector<std::int32_t>& ActionTimeArray() const noexcept { return actionTimesMS_; }
    // How much of it has passed, from 0 to 1.
    float ExpirePercent() const noexcept { return total_.Amount(); }

    // The first action of this use, and the one that plays.
    std::int32_t ActionStepIndex() const;
    std::int32_t CurrentActionIndex() const noexcept { return currentIndex_; }
    // Null between two actions, as is its name.
    const Ref<UnitActionData>& CurrentAction() const noexcept { return current_; }
    Text CurrentActionName() const { return current_ ? current_->ActionName() : nullptr; }
    const SkillActionFlags& Flags() const noexcept { return flags_; }

    // An action that the skill does not have raises IndexOutOfRangeException.
    virtual void onLaunch(const Ref<UnitLaunchSkillEvent>& e);
    // The server has gone on to a later action.
    void onUnitSkillActionChangeEvent(std::int32_t actionIndex);
    void onUpdate(std::int32_t intervalMS);
    virtual void onStop() { Finish(); }

protected:
    // The number that the first action gets.
    virtual std::int32_t FirstActionIndex() const { return ActionStepIndex(); }
    // The action before the next one is over, if there was any,
    virtual void EndAction() {}
    // and this one begins.
    virtual void BeginAction(const UnitActionData& /*action*/) {}
    // In each update, after the key frames.
    virtual void PlayAction(const UnitActionData& /*action*/, std::int32_t /*intervalMS*/) {}
    // Overrides call this one.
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
    // Those of the launch count, not those of the actions.
    bool hasOwnTimes_ = false;
    TimeExpire<> total_{0};

    // The actions that are still to come, as places in the skill's queue.
    int next_ = 0;
    int end_ = 0;
    Ref<UnitActionData> current_;
    std::int32_t currentIndex_ = 0;
    std::int32_t currentTimeMS_ = 0;
    std::int32_t currentPassMS_ = 0;
    // Those that an earlier action has not reached come, too.
    Orbel::Data::Helper::PopupKeyFrames<UnitActionData_KeyFrame> frames_;
    SkillActionFlags flags_;
    bool isDone_ = false;
};

}  // namespace Varnis::Game3D::Slave::Layer
