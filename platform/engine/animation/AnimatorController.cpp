/*
 * Refuses controllers whose names or structure do not fit, gathers their clips, and passes their
 * fields under the names used in the files. AnimatorController::Check hands the controller to a
 * Checker, which walks layers, states, motions and transitions and throws at the first fault.
 * Clips walks the motions of the states, nested ones included, in a fixed order on which clip
 * indices can rest. The Describe methods nest in the same way as the structs.
 */
#include "platform/engine/animation/AnimatorController.h"

#include <algorithm>
#include <stdexcept>

#include "platform/engine/scene/Fields.h"

namespace Engine {

namespace {

// In the order of the enumerators of Kind, as TestNames is in that of Test. A new enumerator needs
// its name at the same place here.
constexpr std::array<std::string_view, 4> KindNames = {"Number", "Whole", "Switch", "Trigger"};
constexpr std::array<std::string_view, 6> TestNames = {"Above", "Below", "Equal", "Unequal", "On", "Off"};

// Checks that all names are known and unique.
class Checker {
public:
    explicit Checker(const AnimatorController& controller) : controller_(controller) {}

    void Check() const {
        // Comes before the lookups below: with doubles refused here, a count other than 1 in
        // CheckParameter means an unknown name.
        CheckOnce(controller_.Parameters);
        CheckOnce(controller_.Layers);
        Require(!controller_.Layers.empty(), "no layer");
        for (const auto& layer : controller_.Layers) {
            CheckOnce(layer.States);
            Require(!layer.States.empty(), "no state in the layer " + layer.Name);
            Check(layer, layer.FromAnywhere);
            for (const auto& state : layer.States) {
                Check(state.Motion);
                if (!state.SpeedParameter.empty()) CheckParameter(state.SpeedParameter);
                Check(layer, state.Transitions);
            }
        }
    }

private:
    void Require(bool isRight, const std::string& what) const {
        if (!isRight)
            throw std::invalid_argument("The animator controller " + controller_.Name() + " has " + what);
    }

    // Counts each name over the whole list, so a name that stands twice gives 2 and throws. An
    // empty list passes, which is why Check tests layers and states for that separately.
    template <class T>
    void CheckOnce(const std::vector<T>& named) const {
        for (const T& one : named)
            Require(std::ranges::count(named, one.Name, &T::Name) == 1, "more than one \"" + one.Name + "\"");
    }

    void CheckParameter(const std::string& name) const {
        Require(std::ranges::count(controller_.Parameters, name, &AnimatorController::Parameter::Name) == 1,
                "no parameter \"" + name + "\"");
    }

    // Goes down through nested mixes. A motion without a mix returns early, so its parameter names
    // are not looked at; a mix needs a known first parameter, while the second may be empty.
    void Check(const AnimatorController::Motion& motion) const {
        if (motion.Clip) motion.Clip->Check();
        if (motion.Mixed.empty()) return;
        Require(!motion.Clip, "a motion that is both a clip and a mix");
        CheckParameter(motion.Parameters[0]);
        if (!motion.Parameters[1].empty()) CheckParameter(motion.Parameters[1]);
        for (const auto& mixed : motion.Mixed) Check(mixed);
    }

    void Check(const AnimatorController::Layer& layer,
               const std::vector<AnimatorController::Transition>& transitions) const {
        for (const auto& transition : transitions) {
            // Looks only in the transition's own layer, so a fade cannot lead into another layer.
            Require(
                std::ranges::count(layer.States, transition.Target, &AnimatorController::State::Name) == 1,
                "no state \"" + transition.Target + "\" in the layer " + layer.Name);
            // A time above 0 is enough without conditions. With neither, nothing would hold the
            // transition back.
            Require(transition.After > 0 || !transition.Conditions.empty(),
                    "a transition to \"" + transition.Target + "\" that waits for nothing");
            for (const auto& condition : transition.Conditions) CheckParameter(condition.Parameter);
        }
    }

    const AnimatorController& controller_;
};

// Takes a motion's own clip, then goes through its mix in depth. Clips are compared by pointer, so
// equal clips in separate objects both stay. A state with clip A, then one that mixes A and B,
// give A, B.
void Collect(const AnimatorController::Motion& motion, std::vector<std::shared_ptr<AnimationClip>>& clips) {
    if (motion.Clip && std::ranges::find(clips, motion.Clip) == clips.end()) clips.push_back(motion.Clip);
    for (const auto& mixed : motion.Mixed) Collect(mixed, clips);
}

}  // namespace

std::vector<std::shared_ptr<AnimationClip>> AnimatorController::Clips() const {
    std::vector<std::shared_ptr<AnimationClip>> clips;
    for (const Layer& layer : Layers)
        for (const State& state : layer.States) Collect(state.Motion, clips);
    return clips;
}

void AnimatorController::Check() const {
    Checker(*this).Check();
}

void AnimatorController::Parameter::Describe(Fields& fields) {
    fields("name", Name);
    fields("kind", Kind, KindNames);
    fields("value", Value);
}

void AnimatorController::Motion::Describe(Fields& fields) {
    fields("clip", Clip);
    fields("by", Parameters[0]);
    fields("and", Parameters[1]);
    fields("at", Place);
    fields("mixed", Mixed);
}

void AnimatorController::Condition::Describe(Fields& fields) {
    fields("parameter", Parameter);
    fields("test", Test, TestNames);
    fields("value", Value);
}

void AnimatorController::Transition::Describe(Fields& fields) {
    fields("to", Target);
    fields("when", Conditions);
    fields("seconds", Seconds);
    fields("after", After);
}

void AnimatorController::State::Describe(Fields& fields) {
    fields("name", Name);
    fields("motion", Motion);
    fields("speed", Speed);
    fields("speedBy", SpeedParameter);
    fields("transitions", Transitions);
}

void AnimatorController::Layer::Describe(Fields& fields) {
    fields("name", Name);
    fields("bones", Bones);
    fields("isAdded", IsAdded);
    fields("weight", Weight);
    fields("states", States);
    fields("fromAnywhere", FromAnywhere);
}

void AnimatorController::Describe(Fields& fields) {
    fields("parameters", Parameters);
    fields("layers", Layers);
}

}  // namespace Engine
