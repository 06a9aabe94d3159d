#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "gate/attacks/Target.h"

// Attacks of players who try to spoil the game for others. The server must hold out against each of them.
namespace Gate::Attacks {

struct Outcome {
    std::int64_t Tries = 0;
    // How many false claims of the attacker the server has accepted; should stay 0.
    std::int64_t Believed = 0;
    // How often an error or the server has ended the attack, so that it had to start again, and the last
    // reason.
    int TimesThrownOut = 0;
    std::string LastReason;
};

struct Attack {
    std::string_view Name;
    std::string_view What;
    // Runs the attack once, until `end` or an error.
    void (*Try)(const Target& target, std::chrono::steady_clock::time_point end, Outcome& outcome);

    // Repeats the attack until the time is over, even when the server ends it. `outcome` adds up all runs.
    void Play(const Target& target, std::chrono::nanoseconds time, Outcome& outcome) const;
};

std::span<const Attack> AllAttacks();
// Null for an unknown name.
const Attack* FindAttack(std::string_view name);

}  // namespace Gate::Attacks
