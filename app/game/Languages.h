#pragma once

#include <string>

#include "framework/io/LanguageManager.h"

// The languages of the game, by their names: "en" and "zh_cn".
namespace Quen::Languages {

// The texts of the game, a folder for each language.
inline constexpr const char* Folder = "data/templates/templates_lua/lang";

bool IsKnown(const std::string& name);
// The language of this machine, or English when the game does not have it.
std::string OfMachine();
// Keeps the player's wish for later starts. Without one, the language of the last start stays, or else the
// game takes that of the machine. Needs a running application.
void Choose(const std::string& wish);
// The texts for what is said where no archive is open, as in the terminal.
Varnis::Ref<Varnis::LanguageManager> TextsOf(const std::string& language);

}  // namespace Quen::Languages
