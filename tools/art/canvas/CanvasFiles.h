#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// What the 2D runtime can show, from art/canvas, as plain files below "canvas/": the cell project of toys.txt
// in both forms with its pictures, screens of the UI editor in both forms, letters, and all drawings as
// pictures.
//
// A sprite is a list of frames. Each lists clips, the topmost first: the name of a group in the drawing,
// where its middle lies in the units of that, then perhaps how far it is turned, in degrees, and how wide and
// high it is.
Maker CanvasFiles();

}  // namespace Art
