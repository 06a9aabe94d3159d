/*
 * Translates a controller into numbers: names of parameters and states become hashes, and
 * references to parameters, states and clips become indices. The constructor checks the
 * controller, fills Parameters and Clips, then plans each layer with two functions named PlanOf,
 * one for transitions and one for motions. Indices follow the order of the controller's lists, so
 * a plan no longer fits once those are reordered.
 */
#include "platform/engine/animation/AnimatorPlan.h"

#include <algorithm>

#include "platform/engine/animation/NameHash.h"

namespace Engine {

namespace {

// In a layer with the states Idle and Walk, Walk gives 1. A name that is not in the list gives
// None, as for a state without a speed parameter.
template <class T>
int IndexOf(const std::vector<T>& list, const std::string& name) {
    const auto found = std::ranges::find(list, name, &T::Name);
    return found != list.end() ? static_cast<int>(found - list.begin()) : AnimatorPlan::None;
}

std::vector<AnimatorPlan::Transition> PlanOf(const AnimatorController& controller,
                                             const AnimatorController::Layer& layer,
                                             const std::vector<AnimatorController::Transition>& transitions) {
    std::vector<AnimatorPlan::Transition> planned;
    for (const auto& transition : transitions) {
        auto& one = planned.emplace_back(AnimatorPlan::Transition{
            IndexOf(layer.States, transition.Target), {}, transition.Seconds, transition.After});
        for (const auto& condition : transition.Conditions)
            one.Conditions.push_back(
                {IndexOf(controller.Parameters, condition.Parameter), condition.Test, condition.Value});
    }
    return planned;
}

}  // namespace

AnimatorPlan::AnimatorPlan(const AnimatorController& controller) {
    // Must come first: the lookups below would turn an unknown target into None without an error.
    controller.Check();
    for (const auto& parameter : controller.Parameters) Parameters.push_back(NameHash(parameter.Name));
    // Must be filled before any motion is planned, since PlanOf takes a clip's place in this list
    // as its index.
    Clips = controller.Clips();
    for (const auto& layer : controller.Layers) {
        Layer& planned = Layers.emplace_back();
        // Needs the qualifier, as the member PlanOf hides the free function.
        planned.FromAnywhere = Engine::PlanOf(controller, layer, layer.FromAnywhere);
        for (const auto& state : layer.States)
            planned.States.push_back({NameHash(state.Name), NameHash(layer.Name + "." + state.Name),
                                      PlanOf(controller, state.Motion), state.Speed,
                                      IndexOf(controller.Parameters, state.SpeedParameter),
                                      Engine::PlanOf(controller, layer, state.Transitions)});
    }
}

AnimatorPlan::Motion AnimatorPlan::PlanOf(const AnimatorController& controller,
                                          const AnimatorController::Motion& motion) const {
    Motion planned;
    planned.Place = motion.Place;
    // The search finds the clip, since Clips was gathered from these same motions, nested ones
    // included.
    if (motion.Clip) planned.Clip = static_cast<int>(std::ranges::find(Clips, motion.Clip) - Clips.begin());
    for (std::size_t i = 0; i < planned.Parameters.size(); ++i)
        planned.Parameters[i] = IndexOf(controller.Parameters, motion.Parameters[i]);
    for (const auto& mixed : motion.Mixed) planned.Mixed.push_back(PlanOf(controller, mixed));
    return planned;
}

}  // namespace Engine
