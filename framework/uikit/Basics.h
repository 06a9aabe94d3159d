#pragma once

#include "base/geometry/Rectangle.h"
#include "base/geometry/Vector2.h"
#include "framework/core/base/Ref.h"
#include "framework/core/log/Logger.h"
#include "platform/engine/assets/Colour.h"

// What the whole toolkit shares. Lengths are in units: pixels of a screen of 1920 × 1080. X leads to the
// right and Y down, also in pixels.
namespace Kui {

using Engine::Colour;
using Varnis::MakeRef;
using Varnis::Ref;
using Varnis::Geometry::Vector2;
using Rectangle = Varnis::Geometry::RectangleF;

// Lengths on the four sides of an area.
struct Sides {
    float Left = 0, Top = 0, Right = 0, Bottom = 0;

    Vector2 Sum() const noexcept { return {Left + Right, Top + Bottom}; }
};

Varnis::Log::Logger& Log();

}  // namespace Kui
