#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "gate/attacks/Target.h"

// What somebody can do to spoil the game for others, and what must not disturb them.
namespace Gate::Attacks {

struct Outcome {
    std::int64_t Tries = 0;
    // What the server believed of it, where it should believe nothing.
    std::int64_t Believed = 0;
    // So often the attacker had to begin anew, and why the last time.
    int TimesThrownOut = 0;
    std::string LastReason;
};

struct Attack {
    std::string_view Name;
    std::string_view What;
    // Once, until the time is over or an error ends it.
    void (*Try)(const Target& target, std::chrono::steady_clock::time_point end, Outcome& outcome);

    // Again and again, whatever the server does against it. The outcome grows meanwhile.
    void Play(const Target& target, std::chrono::nanoseconds time, Outcome& outcome) const;
};

std::span<const Attack> AllAttacks();
// Null when there is none of that name.
const Attack* FindAttack(std::string_view name);

}  // namespace Gate::Attacks
