#pragma once

#include <cstdint>
#include <string>

#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/role/Roles.schema.h"
#include "tables/sheets/GameDataManager.h"

// What a card consists of, as it shows on the card itself and where one chooses it.
namespace Quen {

// The picture behind somebody; 0 or an unknown one gives that which everybody has at first.
std::string CardPicture(std::uint32_t card);
// On a ribbon. False for no title, which changes nothing.
bool ShowTitleOn(Kui::Component& ribbon, std::uint32_t title);
void ShowTag(const Kavra::Data::Rows::RoleTag& tag, Kui::Component& chip);
// What somebody says of himself, in one line.
std::string SignOf(const Kavra::Data::Info::QuenRoleInfo& role);

}  // namespace Quen
