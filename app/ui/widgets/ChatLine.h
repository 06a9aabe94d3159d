#pragma once

#include "app/core/ChatMessages.h"
#include "framework/uikit/nodes/Component.h"

// How chat messages are shown outside the chat window.
namespace Quen::ChatLine {

// False for private messages, and for anything but text.
bool IsForAll(const ImChatMessage& message);
// `line` needs a text "content" and a controller "type" with a page for the lobby and one for clubs.
void Show(const ImChatMessage& message, const Kui::Component& line);

}  // namespace Quen::ChatLine
