/*
 * Keeps a single chat line at the newest public message. While the bar is on the stage, chat
 * events update it; on entering the stage it searches the message list, which covers what arrived
 * in between.
 */
#include "app/ui/widgets/CommonChatBar.h"

#include <algorithm>

#include "app/core/UITag.h"
#include "app/core/Upstairs.h"
#include "app/ui/UIManager.h"
#include "app/ui/widgets/ChatLine.h"

namespace Quen {

using Varnis::Ref;

void CommonChatBar::Constructed() {
    Child("btn_chat")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Chat); });
    client_.Register<&CommonChatBar::OnRefreshChat>(Kavra::Client::EventConstants::OnChatChange, this);
}

void CommonChatBar::EnterStage(Kui::Root& root) {
    Component::EnterStage(root);
    ShowNewest();
}

void CommonChatBar::OnRefreshChat(const Ref<ChatEventArgs>& args) {
    // ShowNewest makes up for it when the window opens again.
    if (!args || Stage() == nullptr) return;
    // An event without a message names nothing to show, so the list is searched again. Private
    // messages and those without text leave the line as it is.
    if (!args->Message)
        ShowNewest();
    else if (ChatLine::IsForAll(*args->Message))
        ChatLine::Show(*args->Message, *Child<Kui::Component>("chatContent"));
}

void CommonChatBar::ShowNewest() {
    const auto all = Upstairs::Instance().Messages().GetAllMessageList();
    // Searches from the end, where the newest messages are. If none qualifies, the line keeps its
    // content.
    const auto newest =
        std::find_if(all.rbegin(), all.rend(), [](const auto& one) { return ChatLine::IsForAll(*one); });
    if (newest != all.rend()) ChatLine::Show(**newest, *Child<Kui::Component>("chatContent"));
}

}  // namespace Quen
