#pragma once

#include <string>
#include <string_view>

#include "framework/uikit/nodes/ComboBox.h"

// Where players and clubs are at home. Servers know them by their Chinese names.
namespace Quen::Provinces {

// Of who says nothing.
inline constexpr std::string_view kUsual = "安徽";

// None is chosen for an unknown one.
void Offer(Kui::ComboBox& box, std::string_view chosen = kUsual);
// Empty for none.
std::string ChosenIn(const Kui::ComboBox& box);

// In the player's language. Others may have sent anything, which stays what it is.
std::string NameOf(std::string_view place);

}  // namespace Quen::Provinces
