#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "framework/gui/scenegraph/DisplayNode.h"

namespace Varnis::Engine3D::Canvas {

// What a file of the 2D runtime has in it, for looking only: a screen of the UI editor (".gui.xml",
// ".gui.bin"), a cell project (".bin", or XML with a "resource"), or a letter, which is markup. Its middle is
// at the origin.
//
// All parts can be picked, selected and dragged. Sprites play at their speed, one animation after another. A
// click on a link shows below the letter where it leads.
//
// A file that does not exist, or is broken, is an error. Its pictures lie beside it.
Ref<GUI::SceneGraph::DisplayNode> ShowFile(const std::filesystem::path& file);
Ref<GUI::SceneGraph::DisplayNode> ShowFile(const std::filesystem::path& file,
                                           std::span<const std::uint8_t> bytes);

}  // namespace Varnis::Engine3D::Canvas
