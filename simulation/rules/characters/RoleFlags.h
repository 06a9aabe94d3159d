#pragma once

#include "simulation/model/Characters.schema.h"
#include "simulation/rules/utilities/ByteExtensions.h"

namespace Simulation::RoleRules {

// What Role::Flags and Role::Flags_B say about a character: if (Is(role, IsFinished)) ...
enum RoleFlag {
    HasStarted,  // the race has begun for it
    IsFinished,  // it won or lost
    IsResetting,
    IsOnLine,
    IsHited = 5,    // knocked down
    IsRushed,       // on a rush, or on a slide after it
    IsGrounded,     // stands on something
    IsSlideed,      // on a slide
    IsPipeline,     // not used: see Role::roleAnimatState
    IsCheerMoving,  // on its way to cheer, after the finish
    IsDied,
    IsWin,  // a finished character has won
    IsInit,
    UnKcc,     // its controller does not move it
    IsEnable,  // takes part: others can touch it
};

constexpr bool Is(const Role& role, RoleFlag flag) noexcept {
    return ByteExtensions::IsBitSet(flag < 8 ? role.Flags : role.Flags_B, flag & 7);
}
constexpr void Set(Role& role, RoleFlag flag, bool value) noexcept {
    ByteExtensions::SetBit(flag < 8 ? role.Flags : role.Flags_B, flag & 7, value);
}
// Role::PlayerRef of a character that the map brought along. It takes no part in the match.
inline constexpr std::int32_t NoPlayer = -1;
constexpr bool TakesPart(const Role& role) noexcept {
    return role.PlayerRef != NoPlayer;
}
// True while the character is in the race.
constexpr bool IsActive(const Role& role) noexcept {
    return Is(role, HasStarted) && !Is(role, IsFinished);
}

// SkillDataHit::state
enum HitStage { Idle, Dashing, Struck, Missed };

}  // namespace Simulation::RoleRules
