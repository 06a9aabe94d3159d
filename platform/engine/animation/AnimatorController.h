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

// When somebody shows which clips: layers of states with transitions between them, steered by parameters.
// Animators share it and keep their own values. Written as text in art/; the names of the fields are those of
// `Describe`.
class AnimatorController final : public Asset {
public:
    // A trigger is a switch that the transition which it starts switches off.
    enum class Kind { Number, Whole, Switch, Trigger };
    struct Parameter {
        std::string Name;
        AnimatorController::Kind Kind = Kind::Number;
        float Value = 0;  // at first; 1 is on

        void Describe(Fields& fields);
    };

    // A clip, or several that are mixed by one or two parameters: those whose places are near count most. All
    // of a mix run in step, whatever their lengths. With neither, the pose of the layers below stays.
    struct Motion {
        std::shared_ptr<AnimationClip> Clip;
        std::array<std::string, 2> Parameters;  // the second one may be missing
        std::vector<Motion> Mixed;
        Vector2 Place;  // in the mix that it belongs to

        void Describe(Fields& fields);
    };

    enum class Test { Above, Below, Equal, Unequal, On, Off };
    struct Condition {
        std::string Parameter;
        AnimatorController::Test Test = Test::On;
        float Value = 0;

        void Describe(Fields& fields);
    };
    // Goes to another state once all conditions hold and the time has come.
    struct Transition {
        std::string Target;
        std::vector<Condition> Conditions;
        float Seconds = 0.1f;  // of the fade
        float After = 0;       // when the state that it leaves has played so many of its lengths

        void Describe(Fields& fields);
    };

    struct State {
        std::string Name;
        AnimatorController::Motion Motion;
        float Speed = 1;
        std::string SpeedParameter;  // multiplies the speed; may be missing
        std::vector<Transition> Transitions;

        void Describe(Fields& fields);
    };

    struct Layer {
        std::string Name;
        std::vector<State> States;  // it begins in the first one
        std::vector<Transition> FromAnywhere;
        // It moves only these bones and all below them; none stands for all.
        std::vector<std::string> Bones;
        // Adds its motion to that of the layers below instead of taking its place.
        bool IsAdded = false;
        float Weight = 1;

        void Describe(Fields& fields);
    };

    std::vector<Parameter> Parameters;
    std::vector<Layer> Layers;

    // In the order in which the states name them, each once.
    std::vector<std::shared_ptr<AnimationClip>> Clips() const;

    // std::invalid_argument, with the reason, for a name that leads nowhere or comes twice, and for an
    // endless mix.
    void Check() const override;
    void Describe(Fields& fields) override;
};

}  // namespace Engine
