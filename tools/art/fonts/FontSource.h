#pragma once

#include <filesystem>

#include "platform/fonts/FontFile.h"

namespace Art {

// Makes a font of a text like art/fonts/game.txt. It names files of Debian packages; a character comes from
// the first face that keeps it.
//
//     licence: licence.txt                 beside the text; who made each face is written above it
//     faces:
//       - package: fonts-quicksand         to be installed when the file is missing
//         file: /usr/share/fonts/...
//         name: Quicksand                  one of the families in the file
//         growth: 0.03                     a round brush makes it so much thicker on each side, as a share of
//                                          the size
//         characters: 20-17F 2122          what is kept of it
//         optional: yes                    without the file, these characters are boxes
//
// Raises FormatException with file and line.
Fonts::FontFile ReadFontSource(const std::filesystem::path& path);

}  // namespace Art
