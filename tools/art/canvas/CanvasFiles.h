#pragma once

#include "tools/art/bundles/Maker.h"

namespace Art {

// What the 2D runtime can show, from art/canvas, as plain files below "canvas/": the cell project of toys.txt
// in both forms with its pictures, screens of the UI editor in both forms, letters, and all drawings as
// pictures.
//
// In toys.txt, a sprite is a list of frames. Each frame lists clips, the topmost first: the name of a group
// in the drawing, the place of its middle in units of the drawing, its turn in degrees, and perhaps its scale
// across and up.
Maker CanvasFiles();

}  // namespace Art
