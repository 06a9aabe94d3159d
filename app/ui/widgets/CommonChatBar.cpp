#include "app/ui/widgets/CommonChatBar.h"

#include "app/core/GameGlobal.h"
#include "app/core/Log.h"
#include "app/core/Upstairs.h"
#include "app/ui/UIManager.h"
#include "app/ui/Utilities.h"
#include "client/modules/CharacterModule.h"
#include "framework/reflect/json/PlainJson.h"

namespace Quen {

using Varnis::Ref;

namespace {

// The role that the sender has put into his message; empty when it cannot be read.
std::string SenderName(const ImChatMessage& message) {
    using Members = Varnis::HashMap<Varnis::Text, Varnis::Value>;
    try {
        const auto role =
            Varnis::JsonUtil::ContainerOfJson<Members>(Varnis::JsonUtil::FromPlainJson(message.Extra));
        if (!role) return {};
        const auto member = [&](const char* name) { return Varnis::JsonUtil::TextOfJson(role->Get(name)); };
        // The own name may have changed since.
        return Utilities::IsSelf(member("uuid")) ? std::string(GameGlobal::CharacterModule()->RoleInfo->name)
                                                 : member("name");
    } catch (const Varnis::Exception& error) {
        Log().Warn("A message tells nothing of its sender", error);
        return {};
    }
}

}  // namespace

void CommonChatBar::Constructed() {
    Child("btn_chat")->OnClick().Add([] { UIManager::Instance().OpenUI(UITag::Chat); });
    client_.Register<&CommonChatBar::OnRefreshChat>(Kavra::Client::EventConstants::OnChatChange, this);
    OnRefreshChat(Varnis::MakeRef<ChatEventArgs>("1", nullptr));
}

void CommonChatBar::OnRefreshChat(const Ref<ChatEventArgs>& args) {
    if (!args) return;
    Ref<ImChatMessage> message = args->Message;
    if (!message) {
        const auto all = Upstairs::Instance().Messages().GetAllMessageList();
        if (all.empty()) return;
        message = all.back();
    }
    if (message->ChatType != ImChatType::Private && message->BodyType == ImChatMessage::kText) Show(*message);
}

void CommonChatBar::Show(const ImChatMessage& message) {
    const std::string name = SenderName(message);
    Child("chatContent/content")->SetText(name.empty() ? message.Text : name + ":" + message.Text);
    const bool isLobby = message.ReceiverId == Upstairs::Instance().Messages().GetLobbyChannelId();
    Child<Kui::Component>("chatContent")->Controller("type")->Select(isLobby ? 0 : 1);
}

}  // namespace Quen
