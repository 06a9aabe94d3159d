#pragma once

#include <filesystem>

#include "platform/engine/scene/Scenes.h"
#include "tools/art/Palette.h"

namespace Art {

// A template with an Engine::Puppet, from "art/puppets/NAME.txt" and the drawing beside it, whose groups are
// its attachments. Raises FormatException for a mistake in one of them.
Engine::Handle<Engine::GameObject> MakePuppet(Engine::Scenes& scenes, const std::filesystem::path& file,
                                              const Palette& palette);

}  // namespace Art
