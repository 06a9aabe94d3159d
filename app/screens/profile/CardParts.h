#pragma once

#include <cstdint>
#include <string>

#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/role/Roles.schema.h"
#include "tables/sheets/GameDataManager.h"

// The parts of a player's card, as the profile and its editors show them.
namespace Quen {

// The item whose picture stands behind the player. For 0 and unknown ids it is the one that everybody has at
// first.
std::int32_t CardOf(std::uint32_t card);
// Shows a title on a ribbon. If there is no such title, returns false and changes nothing.
bool ShowTitleOn(Kui::Component& ribbon, std::uint32_t title);
void ShowTag(const Kavra::Data::Rows::RoleTag& tag, Kui::Component& chip);
// What the player has written about himself or herself, in one line.
std::string SignOf(const Kavra::Data::Info::QuenRoleInfo& role);

}  // namespace Quen
