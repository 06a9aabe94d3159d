#pragma once

#include <cstdint>
#include <filesystem>
#include <span>

#include "framework/gui/scenegraph/DisplayNode.h"

namespace Varnis::Engine3D::Canvas {

// Shows a file of the 2D runtime, without a way to edit it: a screen of the UI editor (".gui.xml",
// ".gui.bin"), a cell project (".bin", or XML with a "resource"), or a letter, which is markup. The middle of
// the file's content is at the origin.
//
// All parts can be picked, selected and dragged. Sprites play one animation after another, at their speed. A
// click on a link in a letter shows below the letter where the link leads.
//
// A file that does not exist or is broken is an error. Its pictures are looked for in the same folder.
Ref<GUI::SceneGraph::DisplayNode> ShowFile(const std::filesystem::path& file);
Ref<GUI::SceneGraph::DisplayNode> ShowFile(const std::filesystem::path& file,
                                           std::span<const std::uint8_t> bytes);

}  // namespace Varnis::Engine3D::Canvas
