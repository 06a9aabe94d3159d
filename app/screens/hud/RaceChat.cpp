#include "app/screens/hud/RaceChat.h"

#include "app/core/GameGlobal.h"
#include "app/core/Lang.h"
#include "app/core/UITag.h"
#include "app/ui/Utilities.h"
#include "client/modules/MatchModule.h"

namespace Quen {

using Kavra::Data::GameDataManager;

RaceChat::RaceChat(const Kui::Ref<Kui::Component>& chatContent) {
    phrases_.Begin(chatContent->Child<Kui::List>("chatCharList"), [](std::int32_t id, Kui::Component& row) {
        const auto phrase = GameDataManager::Instance().RaceChatTemplate.Get(id);
        row.Child("infoTxt")->SetText(phrase ? Lang(phrase->Info) : "");
        SendOnClick(row, id);
    });
    pictures_.Begin(chatContent->Child<Kui::List>("chatEmoList"), [](const Emo& emo, Kui::Component& row) {
        row.Child("iconLoader")->SetIcon(Utilities::GetItemUrl(UITag::Common, std::string(emo.Icon)));
        SendOnClick(row, emo.Id);
    });
    const auto select = [&](const char* tab, int page) {
        chatContent->Child(tab)->OnClick().Add(
            [pages = chatContent->Controller("showChatEmo"), page] { pages->Select(page); });
    };
    select("chatCharBtn", 0);
    select("chatEmoBtn", 1);
}

void RaceChat::Refresh() {
    const auto local = GameGlobal::LocalDataModule();
    phrases_.Fill(local ? local->LoadQuickChat() : std::vector<std::int32_t>());
    pictures_.Fill(GameDataManager::Instance().RaceChatEmoInfo);
}

void RaceChat::SendOnClick(const Kui::Component& row, std::int32_t id) {
    Kui::EventListener& click = row.Child("clickBtn")->OnClick();
    click.Clear();
    const auto entry = GameDataManager::Instance().RaceChatTemplate.Get(id);
    if (entry) click.Add([type = entry->Type, id] { ChatMsgSend(type, id); });
}

void RaceChat::ChatMsgSend(std::int32_t type, std::int32_t index) {
    static_cast<void>(GameGlobal::Client()->MatchModule->C2S_CLRaceChatReq(type, index));
}

}  // namespace Quen
