#include "app/ui/widgets/CommonChatBar.h"

#include <algorithm>

#include "app/core/Upstairs.h"
#include "app/ui/Doors.h"
#include "app/ui/UIManager.h"
#include "app/ui/widgets/ChatLine.h"

namespace Quen {

using Varnis::Ref;

void CommonChatBar::Constructed() {
    Doors::Lead(Child("btn_chat"), UITag::Chat);
    Child("btn_chat")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Chat); });
    client_.Register<&CommonChatBar::OnRefreshChat>(Kavra::Client::EventConstants::OnChatChange, this);
    OnRefreshChat(Varnis::MakeRef<ChatEventArgs>("1", nullptr));
}

void CommonChatBar::OnRefreshChat(const Ref<ChatEventArgs>& args) {
    if (!args) return;
    Ref<ImChatMessage> message = args->Message;
    if (!message) {
        const auto all = Upstairs::Instance().Messages().GetAllMessageList();
        const auto newest =
            std::find_if(all.rbegin(), all.rend(), [](const auto& one) { return ChatLine::IsForAll(*one); });
        if (newest == all.rend()) return;
        message = *newest;
    }
    if (ChatLine::IsForAll(*message)) ChatLine::Show(*message, *Child<Kui::Component>("chatContent"));
}

}  // namespace Quen
