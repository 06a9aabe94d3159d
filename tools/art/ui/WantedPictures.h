#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "platform/engine/assets/Texture.h"
#include "platform/fonts/Font.h"
#include "tools/art/Palette.h"

namespace Art {

// The pictures for which the game asks by a name that stands in a design table, for each package. `list` says
// where such names stand:
//
//     Common2Package:
//       Item.xlsx/Item: Icon        a table below `tables`, with its columns
//
// FormatException with file and line for a table or a column that is not there.
std::map<std::string, std::set<std::string>> ReadWantedPictures(const std::filesystem::path& list,
                                                                const std::filesystem::path& tables);

// Stands for a picture that nobody has drawn yet: a card with its name, `side` pixels wide and high.
std::shared_ptr<Engine::Texture> DrawPlaceholder(Fonts::Font& font, const Palette& palette,
                                                 const std::string& name, int side);

}  // namespace Art
