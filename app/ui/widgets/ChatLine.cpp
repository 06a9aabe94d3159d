/*
 * Decides which chat messages may appear outside the chat window and writes one into a line, with
 * its sender's name in front.
 */
#include "app/ui/widgets/ChatLine.h"

#include "app/core/Lang.h"
#include "app/core/Upstairs.h"
#include "app/ui/content/PlayerNames.h"
#include "framework/core/util/OneLine.h"

namespace Quen::ChatLine {

bool IsForAll(const ImChatMessage& message) {
    return message.ChatType != ImChatType::Private && message.BodyType == ImChatMessage::kText;
}

void Show(const ImChatMessage& message, const Kui::Component& line) {
    constexpr std::size_t kLongest = 200;  // in UTF-16 units, as in the chat window
    const std::string name = PlayerNames::SenderOf(message).Name;
    const std::string text = Varnis::OneLine(message.Text, kLongest);
    // Without a sender's name the text stands alone, so that the line does not begin with a colon.
    line.Child("content")->SetText(name.empty() ? text : Lang("{0}：{1}", name, text));
    const bool isLobby = message.ReceiverId == Upstairs::Instance().Messages().GetLobbyChannelId();
    // Page 0 is for the lobby; a message to any other receiver gets page 1.
    line.Controller("type")->Select(isLobby ? 0 : 1);
}

}  // namespace Quen::ChatLine
