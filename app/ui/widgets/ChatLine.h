#pragma once

#include "app/core/ChatMessages.h"
#include "framework/uikit/nodes/Component.h"

// How bars and strips show what somebody has written to everybody.
namespace Quen::ChatLine {

// Private messages are nobody's business there.
bool IsForAll(const ImChatMessage& message);
// In a component with a text "content" and a controller "type": for the lobby, and for a club.
void Show(const ImChatMessage& message, const Kui::Component& line);

}  // namespace Quen::ChatLine
