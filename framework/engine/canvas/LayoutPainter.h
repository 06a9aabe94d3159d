#pragma once

#include "framework/gui/data/Layouts.schema.h"
#include "framework/gui/display/Graphics.h"
#include "framework/gui/text/PictureStore.h"

namespace Varnis::Engine3D::Canvas {

// Fills a rectangle at the origin as a UILayoutMeta says. In a picture, the clips of the layout tell how wide
// its edges are; the edges keep their size.
void PaintLayout(GUI::Display::Graphics& g, const GUI::Data::UILayoutMeta& layout,
                 GUI::RichText::PictureStore& pictures, float width, float height);

}  // namespace Varnis::Engine3D::Canvas
