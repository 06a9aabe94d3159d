#include "app/screens/hud/LobbyChat.h"

#include "app/core/Upstairs.h"
#include "app/ui/widgets/ChatLine.h"

namespace Quen {

void LobbyChat::Begin(const Kui::Ref<Kui::List>& list) {
    client_.Stop();
    client_.Register<&LobbyChat::OnRefreshChat>(Kavra::Client::EventConstants::OnChatChange, this);
    messages_.Begin(list, [this](const Message& message, Kui::Component& row) { ShowMessage(message, row); });
    ShowAgain();
}

void LobbyChat::ShowAgain() {
    if (messages_.List()) Fill(Upstairs::Instance().Messages().GetAllMessageList());
}

void LobbyChat::OnRefreshChat(const Varnis::Ref<ChatEventArgs>& args) {
    if (!args || !messages_.List()->IsOnScreen()) return;
    if (!args->Message) return ShowAgain();
    std::vector<Message> shown = messages_.Data();
    shown.push_back(args->Message);
    Fill(std::move(shown));
}

void LobbyChat::Fill(std::vector<Message> shown) {
    std::erase_if(shown, [](const Message& message) { return !ChatLine::IsForAll(*message); });
    if (shown.size() > kMostMessages) shown.erase(shown.begin(), shown.end() - kMostMessages);
    messages_.Fill(std::move(shown));
    if (!messages_.Data().empty())
        messages_.List()->ScrollToRow(static_cast<int>(messages_.Data().size()) - 1);
}

void LobbyChat::ShowMessage(const Message& message, Kui::Component& row) const {
    ChatLine::Show(*message, row);
    row.Child("content")->SetStyle(message == messages_.Data().back() ? "small" : "caption");
}

}  // namespace Quen
