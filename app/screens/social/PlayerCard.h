#pragma once

#include <string>

#include "framework/core/types/DateTime.h"
#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

// Shows a player on a card or in a row: name, portrait, sex, text and rank. The record has all of it, so the
// server is not asked.
void ShowPlayer(const Kavra::Data::Info::FriendInfo& player, const Kui::Component& card);

// How long ago a friend has logged in, as a text. At least one hour, also when clocks differ.
std::string TimeSince(const Varnis::DateTime& lastLogin, const Varnis::DateTime& now);

}  // namespace Quen
