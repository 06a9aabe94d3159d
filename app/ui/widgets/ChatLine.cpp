#include "app/ui/widgets/ChatLine.h"

#include "app/core/Lang.h"
#include "app/core/Upstairs.h"
#include "app/ui/content/PlayerNames.h"

namespace Quen::ChatLine {

bool IsForAll(const ImChatMessage& message) {
    return message.ChatType != ImChatType::Private && message.BodyType == ImChatMessage::kText;
}

void Show(const ImChatMessage& message, const Kui::Component& line) {
    const std::string name = PlayerNames::SenderOf(message).Name;
    line.Child("content")->SetText(name.empty() ? message.Text : Lang("{0}：{1}", name, message.Text));
    const bool isLobby = message.ReceiverId == Upstairs::Instance().Messages().GetLobbyChannelId();
    line.Controller("type")->Select(isLobby ? 0 : 1);
}

}  // namespace Quen::ChatLine
