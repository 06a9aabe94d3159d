#pragma once

#include "platform/lockstep/numbers/Fixed.h"
#include "simulation/model/Enumerations.schema.h"

// Curves by their names. They tell how far something is on its way. `x` and the result lead from 0 to 1; the
// Back curves swing beyond both ends.
namespace Simulation::CustomEase {

using Lockstep::Fixed;

// The Expo and Elastic curves, None and unknown ones are straight.
Fixed Ease(CustomEaseType type, Fixed x) noexcept;

Fixed EaseInSine(Fixed x) noexcept;
Fixed EaseOutSine(Fixed x) noexcept;
Fixed EaseInOutSine(Fixed x) noexcept;
Fixed EaseInQuad(Fixed x) noexcept;
Fixed EaseOutQuad(Fixed x) noexcept;
Fixed EaseInOutQuad(Fixed x) noexcept;
Fixed EaseInCubic(Fixed x) noexcept;
Fixed EaseOutCubic(Fixed x) noexcept;
Fixed EaseInOutCubic(Fixed x) noexcept;
Fixed EaseInQuart(Fixed x) noexcept;
Fixed EaseOutQuart(Fixed x) noexcept;
Fixed EaseInOutQuart(Fixed x) noexcept;
Fixed EaseInQuint(Fixed x) noexcept;
Fixed EaseOutQuint(Fixed x) noexcept;
Fixed EaseInOutQuint(Fixed x) noexcept;
Fixed EaseInCirc(Fixed x) noexcept;
Fixed EaseOutCirc(Fixed x) noexcept;
Fixed EaseInOutCirc(Fixed x) noexcept;
Fixed EaseInBack(Fixed x) noexcept;
Fixed EaseOutBack(Fixed x) noexcept;
Fixed EaseInOutBack(Fixed x) noexcept;
Fixed EaseInBounce(Fixed x) noexcept;
Fixed EaseOutBounce(Fixed x) noexcept;
Fixed EaseInOutBounce(Fixed x) noexcept;

}  // namespace Simulation::CustomEase
