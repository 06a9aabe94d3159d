#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

#include "platform/engine/animation/AnimatorController.h"

namespace Engine {

// A controller with indices in place of names, for quick access in every frame.
struct AnimatorPlan {
    static constexpr int None = -1;

    struct Motion {
        int Clip = None;
        std::array<int, 2> Parameters = {None, None};
        Vector2 Place;
        std::vector<Motion> Mixed;
    };
    struct Condition {
        int Parameter;
        AnimatorController::Test Test;
        float Value;
    };
    struct Transition {
        int Target;
        std::vector<Condition> Conditions;
        float Seconds;
        float After;
    };
    struct State {
        std::int32_t Hash;
        std::int32_t PathHash;  // of "Layer.State"
        AnimatorPlan::Motion Motion;
        float Speed;
        int SpeedParameter;
        std::vector<Transition> Transitions;
    };
    struct Layer {
        std::vector<State> States;
        std::vector<Transition> FromAnywhere;
    };

    // Throws what AnimatorController::Check throws.
    explicit AnimatorPlan(const AnimatorController& controller);

    std::vector<std::int32_t> Parameters;  // the hashes of their names
    std::vector<std::shared_ptr<AnimationClip>> Clips;
    std::vector<Layer> Layers;

private:
    Motion PlanOf(const AnimatorController& controller, const AnimatorController::Motion& motion) const;
};

}  // namespace Engine
