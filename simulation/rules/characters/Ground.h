#pragma once

#include <algorithm>
#include <vector>

#include "simulation/model/frame/Frame.h"

namespace Simulation {

// Rules of several kinds of ground under one name: a call tells all of them.
template <class TSignature>
class GroundRule;
template <class... TArguments>
class GroundRule<void(TArguments...)> : public std::vector<void (*)(TArguments...)> {
public:
    void operator()(TArguments... arguments) const {
        for (const auto rule : *this) rule(arguments...);
    }
};
// Whether all of them say yes.
template <class... TArguments>
class GroundRule<bool(TArguments...)> : public std::vector<bool (*)(TArguments...)> {
public:
    bool operator()(TArguments... arguments) const {
        return std::ranges::all_of(*this, [&](const auto rule) { return rule(arguments...); });
    }
};

// How the ground moves characters, and what they walk through: mud, bands, trampolines. Characters know none
// of the kinds: they ask ObstacleHooks::Ground. Each kind is one file above the rules, which adds what it has
// to say, and leaves those alone who are not on it.
//
// What a kind remembers of a character lies in the frame: in a field of Role, or in a component that it adds
// to the character.
struct GroundRules {
    // --- In every tick ---
    // How fast it walks. A rush adds to that.
    GroundRule<void(Frame&, Role&)> Walk;
    // After the rush: the last word.
    GroundRule<void(Frame&, Role&)> Hold;
    // Whether an entity takes those along who stand on it, wherever it moves and turns.
    GroundRule<bool(const Frame&, Lockstep::EntityRef)> Carries;

    // --- When it leaves the ground, and comes back ---
    GroundRule<bool(const Frame&, const Role&)> AllowsJump;
    GroundRule<bool(const Role&)> AllowsRush;
    // Changes the speed of a jump from the ground, in metres a second.
    GroundRule<void(const Role&, Lockstep::Fixed&)> PushOff;
    GroundRule<void(Role&)> Jump;
    GroundRule<void(Role&)> Land;

    // The character died, or was put somewhere else.
    GroundRule<void(Role&)> Forget;
};

}  // namespace Simulation
