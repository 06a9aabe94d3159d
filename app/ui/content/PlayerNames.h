#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "app/core/ChatMessages.h"
#include "framework/uikit/text/TextField.h"
#include "protocol/messages/team/GameTeams.schema.h"

// Names of players. What somebody has typed is shown as it is, in one line, without markup or translation.
namespace Quen::PlayerNames {

// Removes line breaks, and cuts the text to the longest length that a name can have.
std::string OneLine(std::string_view typed);
// The name of a member of a match. Bots have keys of translated texts as names.
std::string Of(const Kavra::Data::Info::GameMember& member);
// Shows a name in the colour that the player has bought; 0 is the field's own colour. The field's source must
// say "Markup: none".
void Show(Kui::TextField& field, std::string_view name, std::uint32_t nameColorId);

// Who wrote a message. Fields that the message does not tell, or tells as nonsense, stay empty.
struct Sender {
    std::string Uuid;
    std::string Name;
    std::uint32_t nameColorId = 0;
    std::uint32_t iconId = 0;
    std::uint32_t iconFrameId = 0;
};
Sender SenderOf(const ImChatMessage& message);

}  // namespace Quen::PlayerNames
