#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "app/core/ChatMessages.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/team/GameTeams.schema.h"

// How players are called. What somebody typed stays what it is: no markup, no key of a language, one line.
namespace Quen::PlayerNames {

// Without line breaks, and no longer than a name can be.
std::string OneLine(std::string_view typed);
// Of somebody who takes part in a match. Bots are called by keys of the language.
std::string Of(const Kavra::Data::Info::GameMember& member);
// In the colour that the player has bought, or 0 for that of the field. The source of the field says
// "Markup: none".
void Show(Kui::TextField& field, std::string_view name, std::uint32_t nameColorId);

// Who wrote a message. What it does not tell, or tells as nonsense, is empty.
struct Sender {
    std::string Uuid;
    std::string Name;
    std::uint32_t nameColorId = 0;
    std::uint32_t iconId = 0;
    std::uint32_t iconFrameId = 0;
};
Sender SenderOf(const ImChatMessage& message);

}  // namespace Quen::PlayerNames
