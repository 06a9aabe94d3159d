#pragma once

#include <cstdint>

#include "framework/gui/display/Drawing.schema.h"
#include "framework/gui/display/Image.h"
#include "framework/gui/display/VertexBuffer.h"

// Parts of pictures as vertices. Places in a picture are in pixels from its top left corner.
namespace Varnis::GUI::Display::VertexUtils {

// Sets the place in the picture that belongs to a vertex.
void SetTexCoords(VertexBuffer& buffer, int index, const Image& src, float sx, float sy);

// A part of a picture in its own size, with its top left corner at (dx1, dy1). AddImageQuard adds four
// vertices and their indices; SetImageQuard changes the four vertices from `index` on. Both ignore `trans`.
void AddImageQuard(VertexBuffer& buffer, const Image& src, std::uint32_t rgba, float sx1, float sy1, float sw,
                   float sh, Trans trans, float dx1, float dy1);
void SetImageQuard(VertexBuffer& buffer, int index, const Image& src, std::uint32_t rgba, float sx1,
                   float sy1, float sw, float sh, Trans trans, float dx1, float dy1);

}  // namespace Varnis::GUI::Display::VertexUtils
