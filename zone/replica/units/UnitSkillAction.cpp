/*
 * Plays a launched skill as a row of timed actions. onLaunch sets the range of the queue and the
 * times, then enters the first action at once. onUpdate moves the clocks on, plays key frames and
 * closes an action whose time is up, while a change event from the server skips ahead; both take
 * the next action through NextAction. A null current_ marks the gap between two actions.
 */
#include "zone/replica/units/UnitSkillAction.h"

#include <numeric>

#include "framework/core/collections/ArrayList.h"
#include "zone/data/moves/Times.h"
#include "zone/replica/units/LayerUnit.h"

namespace Varnis::Game3D::Slave::Layer {

float UnitSkillAction::FastActionRate() const {
    return launch_ ? launch_->fast_action_rate : 1;
}

std::int32_t UnitSkillAction::ActionStepIndex() const {
    return launch_ ? launch_->action_index : 0;
}

void UnitSkillAction::onLaunch(const Ref<UnitLaunchSkillEvent>& e) {
    const SkillTemplate& skill = SkillData();
    launch_ = e;
    if (skill.IsSingleAction) {
        next_ = e->action_index;
        // A single-action skill plays just the launched entry: action_index 2 gives the range 2 to
        // 3, end excluded.
        end_ = next_ + 1;
        actionTimesMS_ = {(*skill.ActionQueue)[next_]->TotalTimeMS()};
    } else {
        next_ = 0;
        end_ = skill.ActionQueue->Count();
        actionTimesMS_ = skill.ActionQueueTimeArray();
    }
    hasOwnTimes_ = e->action_time_array != nullptr && e->action_time_array->Count() > 0;
    if (hasOwnTimes_) actionTimesMS_.assign(e->action_time_array->begin(), e->action_time_array->end());
    // Must precede NextAction, which reads this total as the length of a single action with times
    // of its own: 300 and 200 give 500.
    total_.Reset(std::accumulate(actionTimesMS_.begin(), actionTimesMS_.end(), 0));
    currentIndex_ = FirstActionIndex();
    NextAction(currentIndex_);
}

bool UnitSkillAction::NextAction(std::int32_t index) {
    EndAction();
    current_ = next_ < end_ ? (*SkillData().ActionQueue)[next_++] : nullptr;
    if (!current_) return false;
    currentIndex_ = index;
    currentPassMS_ = 0;
    if (!hasOwnTimes_) {
        currentTimeMS_ = current_->TotalTimeMS();
    } else if (SkillData().IsSingleAction) {
        currentTimeMS_ = TotalTimeMS();
    } else if (index < std::ssize(actionTimesMS_)) {
        currentTimeMS_ = actionTimesMS_[index];
    }
    frames_.AddRange(*current_->KeyFrames);
    flags_ = SkillActionFlags(*current_);
    BeginAction(*current_);
    return true;
}

void UnitSkillAction::onUpdate(std::int32_t intervalMS) {
    const std::int32_t passed = Orbel::Data::Helper::PassedMS(intervalMS, FastActionRate());
    total_.Update(passed);
    currentPassMS_ = Orbel::Data::Helper::TimeAfter(currentPassMS_, passed);
    // NextAction sets the pass time back to 0, so the present interval does not count towards the
    // new action.
    if (!current_ && NextAction(currentIndex_ + 1)) Owner().invokeSkillActionStart(*this);
    if (!current_) return Finish();
    frames_.DoKeyFrames(currentPassMS_, [this](const auto& frame) { doKeyFrame(*frame); });
    // The effect of a key frame may end the skill.
    if (current_) PlayAction(*current_, intervalMS);
    if (!current_ || currentPassMS_ < currentTimeMS_) return;
    // The next action begins with the next update.
    current_ = nullptr;
    // Ends the skill together with its last action, not one update later.
    if (next_ >= end_) Finish();
}

void UnitSkillAction::doKeyFrame(const UnitActionData_KeyFrame& frame) {
    if (frame.ChangeStatus) flags_ = SkillActionFlags(*frame.ChangeStatus);
}

void UnitSkillAction::onUnitSkillActionChangeEvent(std::int32_t actionIndex) {
    // Skipped actions are still begun in turn, and their key frames are queued: going from 0 to 3
    // enters 1, 2 and 3. An index already reached enters none, but listeners are still called
    // unless the skill is done.
    while (currentIndex_ < actionIndex)
        if (!NextAction(currentIndex_ + 1)) return Finish();
    if (!isDone_) Owner().invokeSkillActionStart(*this);
}

}  // namespace Varnis::Game3D::Slave::Layer
