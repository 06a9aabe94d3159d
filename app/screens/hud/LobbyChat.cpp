#include "app/screens/hud/LobbyChat.h"

#include "app/core/Upstairs.h"
#include "app/ui/widgets/ChatLine.h"

namespace Quen {

void LobbyChat::Begin(const Kui::Ref<Kui::List>& list) {
    client_.Stop();
    client_.Register<&LobbyChat::OnRefreshChat>(Kavra::Client::EventConstants::OnChatChange, this);
    chatList_.emplace(list);
    chatList_->SetVirtualList(
        {},
        [this](int index, const Message& message, const Varnis::Ref<GContent>& item) {
            RenderChatListItem(index, message, item);
        },
        true);
    OnRefreshChat(Varnis::MakeRef<ChatEventArgs>("", nullptr));
}

void LobbyChat::OnRefreshChat(const Varnis::Ref<ChatEventArgs>& args) {
    if (!args) return;
    if (args->Message)
        chatData_.push_back(args->Message);
    else
        chatData_ = Upstairs::Instance().Messages().GetAllMessageList();
    std::erase_if(chatData_, [](const Message& message) { return !ChatLine::IsForAll(*message); });
    if (chatData_.size() > kMostMessages) chatData_.erase(chatData_.begin(), chatData_.end() - kMostMessages);
    chatList_->Refresh(chatData_);
    if (!chatData_.empty()) chatList_->List()->ScrollToRow(static_cast<int>(chatData_.size()) - 1);
}

void LobbyChat::RenderChatListItem(int index, const Message& message,
                                   const Varnis::Ref<GContent>& item) const {
    ChatLine::Show(*message, *item->root);
    const bool isNewest = index + 1 == static_cast<int>(chatData_.size());
    (item > "content")->textField->SetStyle(isNewest ? "small" : "caption");
}

}  // namespace Quen
