#pragma once

#include <algorithm>
#include <vector>

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Rules of several kinds of ground under one name. A call runs all of them.
template <class TSignature>
class GroundRule;
template <class... TArguments>
class GroundRule<void(TArguments...)> : public std::vector<void (*)(TArguments...)> {
public:
    void operator()(TArguments... arguments) const {
        for (const auto rule : *this) rule(arguments...);
    }
};
// True when all rules return true.
template <class... TArguments>
class GroundRule<bool(TArguments...)> : public std::vector<bool (*)(TArguments...)> {
public:
    bool operator()(TArguments... arguments) const {
        return std::ranges::all_of(*this, [&](const auto rule) { return rule(arguments...); });
    }
};

// How the ground moves characters, and what they walk through: mud, bands, trampolines. The rules of
// characters do not know these kinds. Each kind is one file in a library above, which adds its rules here.
// The rules of a kind must not touch characters that are not on it.
//
// What a kind remembers of a character lies in the frame: in a field of Role, or in a component that it adds
// to the character.
struct GroundRules {
    // --- In every tick ---
    // Sets how fast the character walks. A rush adds to that.
    GroundRule<void(Frame&, Role&)> Walk;
    // Called after the rush, for kinds of ground that have the last word.
    GroundRule<void(Frame&, Role&)> Hold;
    // Whether an entity takes characters along that stand on it, wherever it moves and turns.
    GroundRule<bool(const Frame&, Lockstep::EntityRef)> Carries;

    // --- When the character leaves the ground, and comes back ---
    GroundRule<bool(const Frame&, const Role&)> AllowsJump;
    GroundRule<bool(const Role&)> AllowsRush;
    // Changes the speed of a jump from the ground, in metres a second.
    GroundRule<void(const Role&, Lockstep::Fixed&)> PushOff;
    GroundRule<void(Role&)> Jump;
    GroundRule<void(Role&)> Land;

    // Tells a bot its next way once more, if this kind of ground leads bots.
    GroundRule<void(Frame&, const Role&)> LeadBot;

    // The character has died, or was put somewhere else. What the kind remembers of it is no longer true.
    GroundRule<void(Role&)> Forget;
};

// What the rules ask of obstacles, though these stand in a library above: frame.Obstacles. A battle without
// obstacles does nothing then.
struct ObstacleHooks {
    GroundRules Ground;
    // Releases a ball of this kind.
    void (*GenerateIceBall)(Frame& frame, IceBallEnum kind) = [](Frame&, IceBallEnum) {};
    // Called when a character has run into an obstacle with ItemRoleHit.
    void (*AddForce)(Frame& frame, Lockstep::EntityRef obstacle, const Lockstep::FixedVector3& force,
                     const Lockstep::FixedVector3& point) =
        [](Frame&, Lockstep::EntityRef, const Lockstep::FixedVector3&, const Lockstep::FixedVector3&) {};
};

}  // namespace Simulation
