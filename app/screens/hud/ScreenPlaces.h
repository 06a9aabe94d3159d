#pragma once

#include "framework/uikit/nodes/Root.h"

// For what lies over the runners of a race.
namespace Quen {

// A place on the screen, in units, as the children of `parent` have theirs.
inline Kui::Vector2 FromScreen(const Kui::Component& parent, const Kui::Vector2& place) {
    return parent.FromScreen(place * Kui::Root::Current().ContentScale());
}

}  // namespace Quen
