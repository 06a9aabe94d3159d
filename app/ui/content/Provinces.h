#pragma once

#include <string>
#include <string_view>

#include "framework/uikit/nodes/ComboBox.h"

// Provinces, where players and clubs are at home. Servers know them by their Chinese names.
namespace Quen::Provinces {

// The province of players who have not chosen one.
inline constexpr std::string_view kUsual = "安徽";

// Fills the box with all provinces. If `chosen` is unknown, none is chosen.
void Offer(Kui::ComboBox& box, std::string_view chosen = kUsual);
// The chosen province in Chinese; empty for none.
std::string ChosenIn(const Kui::ComboBox& box);

// The province in the player's language. Other texts, which clients can send as well, are returned as one
// line.
std::string NameOf(std::string_view place);

}  // namespace Quen::Provinces
