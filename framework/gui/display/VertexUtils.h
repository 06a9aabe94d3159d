#pragma once

#include <cstdint>

#include "framework/gui/display/Drawing.schema.h"
#include "framework/gui/display/Image.h"
#include "framework/gui/display/VertexBuffer.h"

// Parts of pictures as vertices. Places in a picture are in pixels from its top left.
namespace Varnis::GUI::Display::VertexUtils {

// Where a vertex finds its place in the picture.
void SetTexCoords(VertexBuffer& buffer, int index, const Image& src, float sx, float sy);

// A part of a picture in its own size, with its top left at (dx1, dy1): as four new vertices and their
// indices, or over the four vertices from `index` on. It is drawn upright, whatever `trans` says.
void AddImageQuard(VertexBuffer& buffer, const Image& src, std::uint32_t rgba, float sx1, float sy1, float sw,
                   float sh, Trans trans, float dx1, float dy1);
void SetImageQuard(VertexBuffer& buffer, int index, const Image& src, std::uint32_t rgba, float sx1,
                   float sy1, float sw, float sh, Trans trans, float dx1, float dy1);

}  // namespace Varnis::GUI::Display::VertexUtils
