#pragma once

#include <memory>

#include "platform/engine/assets/Mesh.h"
#include "platform/engine/assets/Texture.h"
#include "tools/art/Palette.h"

namespace Art {

// Draws a mesh as an icon: as large as fits, from the front and so many degrees to its right, in soft light,
// with an outline in Ink and nothing behind it. It needs no graphics device, and any thread may call it.
// `side` is its width and height in pixels.
std::shared_ptr<Engine::Texture> PaintToy(const Engine::Mesh& mesh, int side, const Palette& palette,
                                          float degreesAside = 18);

}  // namespace Art
