#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// The effects, each in a bundle of its own: "effect/character/rebirth.ab" has the template "Rebirth" of
// art/effects/character.txt. Effects of windows say their folder themselves.
Maker EffectBundles();

}  // namespace Art
