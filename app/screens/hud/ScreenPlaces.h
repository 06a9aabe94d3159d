#pragma once

#include "framework/uikit/nodes/Root.h"

// Places on the screen, for what lies over the runners of a race.
namespace Quen {

// Converts a place on the screen, in units, into one among the children of `parent`.
inline Kui::Vector2 FromScreen(const Kui::Component& parent, const Kui::Vector2& place) {
    return parent.FromScreen(place * Kui::Root::Current().ContentScale());
}

}  // namespace Quen
