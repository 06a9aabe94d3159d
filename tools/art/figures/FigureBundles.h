#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// Skeletons, parts and dressed figures of art/figures, each in a bundle of its own, as "h_Pip" in
// "avatar/h_pip.ab". The controller of their animations is in "anim/battle.ab", with all clips.
Maker FigureBundles();

}  // namespace Art
