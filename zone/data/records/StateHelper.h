#pragma once

#include "zone/data/ZoneEnums.schema.h"

// What a unit may do in its state.
namespace Orbel::Data::Misc::StateHelper {

constexpr bool IsMoveable(UnitActionStatus st) {
    using enum UnitActionStatus;
    return st == Move || st == Chaos || st == Escape || st == Ride || st == Jump;
}

// Whether the player decides where the unit moves.
constexpr bool IsControlMoveable(UnitActionStatus st) {
    using enum UnitActionStatus;
    return st == Move || st == Jump;
}

constexpr bool IsControllable(UnitActionStatus st) {
    using enum UnitActionStatus;
    return st == Idle || st == Move || st == Pick || st == Jump || st == ClientCustom;
}

constexpr bool NotControllable(UnitActionStatus st) {
    return !IsControllable(st);
}

}  // namespace Orbel::Data::Misc::StateHelper
