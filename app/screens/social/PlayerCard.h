#pragma once

#include <string>

#include "framework/core/types/DateTime.h"
#include "framework/uikit/nodes/Component.h"
#include "protocol/messages/friend/Friends.schema.h"

namespace Quen {

// Who somebody is, on a card or in a row: name, head, sex, sign and rank. All of it is in his record, so that
// nothing is asked for, and nobody shows another one's.
void ShowPlayer(const Kavra::Data::Info::FriendInfo& player, const Kui::Component& card);

// How long ago a friend has logged in. Clocks that differ make no negative times.
std::string TimeSince(const Varnis::DateTime& lastLogin, const Varnis::DateTime& now);

}  // namespace Quen
