#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/engine/animation/AnimationClip.h"
#include "platform/engine/assets/Asset.h"
#include "platform/engine/scene/Space.h"

namespace Engine {

class Fields;

// Says when a figure shows which clips: layers of states with transitions between them, steered by
// parameters. Animators share a controller, and each has its own values of the parameters. Written as text in
// art/, with the field names of `Describe`.
class AnimatorController final : public Asset {
public:
    // A trigger is a switch that turns off when it has started a transition.
    enum class Kind { Number, Whole, Switch, Trigger };
    struct Parameter {
        std::string Name;
        AnimatorController::Kind Kind = Kind::Number;
        float Value = 0;  // at the beginning; a switch is on at 1

        void Describe(Fields& fields);
    };

    // A clip, or a mix of motions by one or two parameters: those whose places are near the parameters'
    // values count most. All motions of a mix run in step, whatever their lengths. Without a clip and a mix,
    // the pose of the layers below stays.
    struct Motion {
        std::shared_ptr<AnimationClip> Clip;
        std::array<std::string, 2> Parameters;  // the second one may be empty
        std::vector<Motion> Mixed;
        Vector2 Place;  // its place in the mix above it

        void Describe(Fields& fields);
    };

    enum class Test { Above, Below, Equal, Unequal, On, Off };
    struct Condition {
        std::string Parameter;
        AnimatorController::Test Test = Test::On;
        float Value = 0;

        void Describe(Fields& fields);
    };
    // Fades to another state once all conditions hold and the time has come.
    struct Transition {
        std::string Target;
        std::vector<Condition> Conditions;
        float Seconds = 0.1f;  // duration of the fade
        float After = 0;       // the earliest time, in lengths of the old state

        void Describe(Fields& fields);
    };

    struct State {
        std::string Name;
        AnimatorController::Motion Motion;
        float Speed = 1;
        std::string SpeedParameter;  // multiplies Speed; may be empty
        std::vector<Transition> Transitions;

        void Describe(Fields& fields);
    };

    struct Layer {
        std::string Name;
        std::vector<State> States;  // the layer begins in the first one
        std::vector<Transition> FromAnywhere;
        // The layer moves only these bones and all below them; all bones if empty.
        std::vector<std::string> Bones;
        // Adds its motion to that of the layers below instead of replacing it.
        bool IsAdded = false;
        float Weight = 1;

        void Describe(Fields& fields);
    };

    std::vector<Parameter> Parameters;
    std::vector<Layer> Layers;

    // All clips of the states, each once, in the order of the states.
    std::vector<std::shared_ptr<AnimationClip>> Clips() const;

    // Throws std::invalid_argument, with the reason, for a name that is unknown or used twice, and for a
    // transition without any condition.
    void Check() const override;
    void Describe(Fields& fields) override;
};

}  // namespace Engine
